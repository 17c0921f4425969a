/**
 * Scrolls an element into view, for example one that was just added. Tries this in four frames, because a new page
 * first scrolls to its top, and content may get its final height only when it comes into view.
 */
export const bringIntoView = async (element: Element | null | undefined, block: ScrollLogicalPosition) => {
  for (let tries = 0; tries < 4; tries++) {
    element?.scrollIntoView({ block })
    await new Promise(requestAnimationFrame)
  }
}
