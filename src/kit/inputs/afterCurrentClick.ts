/**
 * Delays changes of the page until a press has ended. When the user clicks a button right after typing, the field loses
 * the focus first. If an error appeared at that moment, it would move the button, and the click would miss the button.
 * Used by fields that show errors when they lose the focus.
 */

/** The functions to call when the press ends. Undefined while nothing is pressed. */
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
// If the press ends outside the button, the browser sends `mouseup`, but no `click`. After a drag or a context menu, it
// sends neither. The next key or click then ends the press.
on('mouseup', () => setTimeout(end))
on('keydown', end)

/** Calls `show` when the current press has ended, or immediately if nothing is pressed. */
export const afterCurrentClick = (show: () => unknown) => void (waiting ? waiting.push(show) : show())
