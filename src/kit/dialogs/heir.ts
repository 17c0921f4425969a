/**
 * Never a field to type in: on phones that would open the keyboard. Nor a link within the page, such as the one that skips
 * its bars, and only shows once it has the focus.
 */
const FOCUSABLE = 'button:not([disabled]), a[href]:not([href^="#"]), [tabindex="0"]'

interface Place {
  parent: Element
  /** How many stood before it there. */
  at: number
  /** Which of the buttons in there it was: in a list, the same one of the next row follows. */
  button: number
}
interface Noted {
  path: string
  place: Place[]
  /** All buttons that there were, in their order. */
  known: readonly Element[]
}
const places = new WeakMap<Element, Noted>()

/** So many levels deep a button may stand in its row. */
const LARGEST_ROW = 10

/** Notes where somebody has been, from the closest parent outwards. */
export const notePlace = (element: Element) => {
  const place: Place[] = []
  for (let child = element; child.parentElement; child = child.parentElement) {
    const isRow = place.length < LARGEST_ROW
    place.push({
      parent: child.parentElement,
      at: [...child.parentElement.children].indexOf(child),
      button: isRow ? Math.max(0, [...child.querySelectorAll(FOCUSABLE)].indexOf(element)) : 0,
    })
  }
  places.set(element, {
    path: location.pathname,
    place,
    known: [...document.querySelectorAll(FOCUSABLE)],
  })
}

const canBeUsed = (element: HTMLElement) =>
  !element.closest('[inert]') && (element.checkVisibility?.({ visibilityProperty: true }) ?? true)

/** A dialog or the messages; the page itself is none. */
const layerOf = (element: Element) => element.closest('#overlays > *')

/**
 * What a press has brought in its own place: the first of the rows that were asked for. Where one thing has begun, the
 * button that looks the same goes on with it, and none that would end it.
 */
const broughtBy = (element: Element, { known }: Noted) => {
  const before = known.slice(0, known.indexOf(element)).findLast(({ isConnected }) => isConnected)
  if (!before) return
  const all = [...document.querySelectorAll<HTMLElement>(FOCUSABLE)]
  const following = all.slice(all.indexOf(before as HTMLElement) + 1)
  const end = following.findIndex(one => known.includes(one))
  const brought = following
    .slice(0, end < 0 ? undefined : end)
    .filter(one => canBeUsed(one) && layerOf(one) === layerOf(before))
  return brought.find(({ className }) => className === element.className) ?? brought[0]
}

/** What can be used now where the element stood: for a row that is gone, the next one. Another page begins by itself. */
export const heirOf = (element: Element) => {
  const noted = places.get(element)
  if (noted?.path !== location.pathname) return
  if (
    element instanceof HTMLElement &&
    element.isConnected &&
    element.matches(FOCUSABLE) &&
    canBeUsed(element)
  )
    return element
  const brought = broughtBy(element, noted)
  if (brought) return brought
  for (const { parent, at, button } of noted.place) {
    // What else lies over the page has nothing to do with it.
    if (parent.id === 'overlays') return
    const next = parent.isConnected ? (parent.children[at] ?? parent.lastElementChild) : null
    if (!next) continue
    const inside = [...next.querySelectorAll<HTMLElement>(FOCUSABLE)]
    const offered = next.matches(FOCUSABLE) ? [next as HTMLElement] : [inside[button], ...inside]
    const heir = offered.find(one => one && canBeUsed(one))
    if (heir) return heir
  }
}

/** Where a button disappears with what it did, whoever moves by keyboard goes on from its place. */
export const keepPlaceOfPresses = () => {
  let pressed: Element | null = null
  const look = () => {
    if (!pressed || pressed.isConnected) return
    const gone = pressed
    stop()
    // What has come in its place may take the focus by itself.
    setTimeout(() => {
      if (document.activeElement === document.body) heirOf(gone)?.focus({ preventScroll: true })
    })
  }
  const changes = new MutationObserver(look)
  const stop = () => {
    pressed = null
    changes.disconnect()
  }
  document.addEventListener(
    'click',
    () => {
      stop()
      const { activeElement } = document
      if (!activeElement?.matches(FOCUSABLE)) return
      pressed = activeElement
      notePlace(pressed)
      changes.observe(document.body, { childList: true, subtree: true })
    },
    { capture: true },
  )
  document.addEventListener('focusin', ({ target }) => target !== pressed && stop())
}
