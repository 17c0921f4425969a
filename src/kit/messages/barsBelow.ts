/**
 * Measures the bars at the lower edge of the window, such as the buttons of a form, so that toasts appear above them.
 */
import { isMobile } from '../widths'

const BAR = '.popup-panel, .bottom-bar, .bottom-bar-drawer'

const isFixedBelow = (element: Element) =>
  element.matches(BAR) ||
  (/fixed|sticky/.test(getComputedStyle(element).position) && element.clientHeight < innerHeight / 2)

const hasButtonAt = (element: Element, { left, right }: DOMRect) =>
  [...element.querySelectorAll('button, a')].some(button => {
    const box = button.getBoundingClientRect()
    return box.left < right && box.right > left
  })

/**
 * Whether the element is a bar that toasts must not cover. On wide screens, toasts may cover the parts of a bar that
 * have no buttons.
 */
const isBar = (element: Element, notices: DOMRect) =>
  element.matches('.composer') || (isFixedBelow(element) && (isMobile.value || hasButtonAt(element, notices)))

/** In px. The round button at the lower right has no corners, so it is only found at a distance from its right edge. */
const INSIDE_ROUND_BUTTON = 32

const barAt = (y: number, notices: Element) => {
  const place = notices.getBoundingClientRect()
  for (const x of [(place.left + place.right) / 2, place.right - INSIDE_ROUND_BUTTON, place.right - 1]) {
    const found = document.elementsFromPoint(x, y).find(element => !notices.contains(element))
    for (let element = found ?? null; element; element = element.parentElement)
      if (isBar(element, place)) return element
  }
}

/** In px. A bar can be up to this far above the lower edge of the window, or above another bar. */
const DISTANCE = 36
const barAbove = (edge: number, notices: Element) =>
  barAt(edge - 1, notices) ?? barAt(edge - DISTANCE, notices)

/**
 * Returns the height in px of all bars above `lowest`, which is the lower edge of the visible area. If a dialog is
 * open, its bars are measured.
 */
export const heightOfBars = (notices: Element, lowest: number) => {
  let top = lowest
  for (let bar = barAbove(top, notices); bar; bar = barAbove(top, notices)) {
    const { top: above } = bar.getBoundingClientRect()
    if (above >= top) break
    top = above
  }
  return lowest - top
}
