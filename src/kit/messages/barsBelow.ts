import { isMobile } from '../widths'

const BAR = '.popup-panel, .bottom-bar, .bottom-bar-drawer'

/** At a desk, bars have their buttons elsewhere, but for those to write in. */
const isBar = (element: Element) =>
  element.matches('.composer') ||
  (isMobile.value &&
    (element.matches(BAR) ||
      (/fixed|sticky/.test(getComputedStyle(element).position) && element.clientHeight < innerHeight / 2)))

const barAt = (y: number, notices: Element) => {
  const { left, right } = notices.getBoundingClientRect()
  const found = document.elementsFromPoint((left + right) / 2, y).find(element => !notices.contains(element))
  for (let element = found ?? null; element; element = element.parentElement)
    if (isBar(element)) return element
}

/** Some keep a little distance to the edge, or to the next bar. */
const DISTANCE = 36
const barAbove = (edge: number, notices: Element) =>
  barAt(edge - 1, notices) ?? barAt(edge - DISTANCE, notices)

/** How high the bars of buttons reach that stand at the lower edge of the page, or of the dialog over it. */
export const heightOfBars = (notices: Element, lowest: number) => {
  if (!isMobile.value && !document.querySelector('.composer')) return 0
  let top = lowest
  for (let bar = barAbove(top, notices); bar; bar = barAbove(top, notices)) {
    const { top: above } = bar.getBoundingClientRect()
    if (above >= top) break
    top = above
  }
  return lowest - top
}
