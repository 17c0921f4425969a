const BAR = '.popup-panel, .bottom-bar, .bottom-bar-drawer, .composer'

const isBar = (element: Element) =>
  element.matches(BAR) ||
  (/fixed|sticky/.test(getComputedStyle(element).position) && element.clientHeight < innerHeight / 2)

const barAt = (y: number, notices: Element) => {
  const found = document.elementsFromPoint(innerWidth / 2, y).find(element => !notices.contains(element))
  for (let element = found ?? null; element; element = element.parentElement)
    if (isBar(element)) return element
}

/** How high the bars of buttons reach that stand at the lower edge of the page, or of the dialog over it. */
export const heightOfBars = (notices: Element, lowest: number) => {
  let top = lowest
  for (let bar = barAt(top - 1, notices); bar; bar = barAt(top - 1, notices)) {
    const { top: above } = bar.getBoundingClientRect()
    if (above >= top) break
    top = above
  }
  return lowest - top
}
