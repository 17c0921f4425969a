/**
 * Scrolls an element into view, for example a new row. Scrolls in each of the next four frames, because a new page
 * first scrolls to its top, and the content above the element may still change its height.
 */
export const bringIntoView = async (element: Element | null | undefined, block: ScrollLogicalPosition) => {
  for (let tries = 0; tries < 4; tries++) {
    element?.scrollIntoView({ block })
    await new Promise(requestAnimationFrame)
  }
}
