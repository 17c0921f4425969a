/**
 * Keeps the focus in its place when the button that the user has pressed disappears, for example with a deleted row.
 * Otherwise, the browser would move the focus to the start of the page. `notePlace` remembers where an element is, and
 * `focusSuccessor` finds the element that has taken its place. Used for all clicks (`restoreFocusAfterClicks`), and
 * when a dialog or a toast closes.
 */

/**
 * Elements that may get the focus. No text fields: focusing one would open the keyboard on phones. No links within the
 * page, such as "skip to content", which is visible only while it has the focus.
 */
const FOCUSABLE = 'button:not([disabled]), a[href]:not([href^="#"]), [tabindex="0"]'

interface Place {
  parent: Element
  /** The position among the children of `parent`. */
  at: number
  /**
   * The position of the pressed button among the buttons of its row. If the row is deleted, the same button of the next
   * row gets the focus.
   */
  button: number
}
interface NotedPlace {
  path: string
  place: Place[]
  /** All focusable elements of the page at the time of `notePlace`, in the order of the page. */
  known: readonly Element[]
}
const places = new WeakMap<Element, NotedPlace>()

/** The maximum number of levels between a button and the row that contains the button. */
const LARGEST_ROW = 10

/** Remembers the position of an element within each of its parents. */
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

/** Returns the dialog or the message region that contains the element, or null if it is part of the page. */
const layerOf = (element: Element) => element.closest('#overlays > *')

/**
 * Returns a new button in the place of the pressed button. For example, the button "More" disappears when it has loaded
 * the last rows, and the button of the first new row gets the focus. A button with the same classes is preferred: after
 * "Start", the focus moves to "Pause" rather than to "Cancel".
 */
const newButtonInPlaceOf = (element: Element, { known }: NotedPlace) => {
  const before = known.slice(0, known.indexOf(element)).findLast(({ isConnected }) => isConnected)
  if (!before) return
  const all = [...document.querySelectorAll<HTMLElement>(FOCUSABLE)]
  const following = all.slice(all.indexOf(before as HTMLElement) + 1)
  const end = following.findIndex(one => known.includes(one))
  const newButtons = following
    .slice(0, end < 0 ? undefined : end)
    .filter(one => canBeUsed(one) && layerOf(one) === layerOf(before))
  return newButtons.find(({ className }) => className === element.className) ?? newButtons[0]
}

/**
 * Returns the element that should get the focus: `element` itself if it can still be used, or else a new button in its
 * place, or else the closest button, for example in the next row. Returns undefined if the user has left the page since
 * `notePlace`.
 */
export const focusSuccessor = (element: Element) => {
  const before = places.get(element)
  if (before?.path !== location.pathname) return
  if (
    element instanceof HTMLElement &&
    element.isConnected &&
    element.matches(FOCUSABLE) &&
    canBeUsed(element)
  )
    return element
  const newButton = newButtonInPlaceOf(element, before)
  if (newButton) return newButton
  for (const { parent, at, button } of before.place) {
    // Stops here, because the focus must not move to another dialog or message.
    if (parent.id === 'overlays') return
    const next = parent.isConnected ? (parent.children[at] ?? parent.lastElementChild) : null
    if (!next) continue
    const inside = [...next.querySelectorAll<HTMLElement>(FOCUSABLE)]
    const candidates = next.matches(FOCUSABLE) ? [next as HTMLElement] : [inside[button], ...inside]
    const successor = candidates.find(one => one && canBeUsed(one))
    if (successor) return successor
  }
}

/**
 * When a pressed button disappears, moves the focus to the element that has taken its place. Called once, when the
 * application starts.
 */
export const restoreFocusAfterClicks = () => {
  let pressed: Element | null = null
  const handleChanges = () => {
    if (!pressed || pressed.isConnected) return
    const gone = pressed
    stop()
    // Waits first, because the new content may set the focus itself.
    setTimeout(() => {
      if (document.activeElement === document.body) focusSuccessor(gone)?.focus({ preventScroll: true })
    })
  }
  const changes = new MutationObserver(handleChanges)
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
