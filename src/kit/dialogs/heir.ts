const FOCUSABLE = ':is(button, input, select, textarea):not([disabled]), a[href], [tabindex="0"]'

interface Place {
  parent: Element
  /** How many stood before it there. */
  at: number
}
const places = new WeakMap<Element, { path: string; place: Place[] }>()

/** Notes where somebody has been, from the closest parent outwards. */
export const notePlace = (element: Element) => {
  const place: Place[] = []
  for (let child = element; child.parentElement; child = child.parentElement) {
    place.push({ parent: child.parentElement, at: [...child.parentElement.children].indexOf(child) })
  }
  places.set(element, { path: location.pathname, place })
}

/** What can be used now where the element stood: for a row that is gone, the next one. Another page begins by itself. */
export const heirOf = (element: Element) => {
  const noted = places.get(element)
  if (noted?.path !== location.pathname) return
  for (const { parent, at } of noted.place) {
    const next = parent.isConnected ? (parent.children[at] ?? parent.lastElementChild) : null
    const heir = next?.matches(FOCUSABLE) ? next : next?.querySelector(FOCUSABLE)
    if (heir instanceof HTMLElement) return heir
  }
}
