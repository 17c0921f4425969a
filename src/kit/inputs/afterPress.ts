/** Unset while nothing is pressed. */
let waiting: (() => unknown)[] | undefined
const end = () => {
  const ready = waiting ?? []
  waiting = undefined
  for (const show of ready) show()
}
const on = (type: string, act: () => unknown) =>
  globalThis.document?.addEventListener(type, act, { capture: true })
on('mousedown', () => (waiting ??= []))
on('click', end)
// A press that ends beside the button clicks nothing, and one that became a drag or opened a menu ends unheard.
on('mouseup', () => setTimeout(end))
on('keydown', end)

/**
 * For what comes up as a field is left: it would move a button from under the finger that has left the field by pressing
 * it, and the press would be lost. What the button does finds it there.
 */
export const afterPress = (show: () => unknown) => void (waiting ? waiting.push(show) : show())
