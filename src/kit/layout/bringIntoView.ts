/**
 * Shows what was just made. A page that has just been opened scrolls to its top first, and what comes into view on the
 * way gets its true height only then: once is not enough.
 */
export const bringIntoView = async (element: Element | null | undefined, block: ScrollLogicalPosition) => {
  for (let tries = 0; tries < 4; tries++) {
    element?.scrollIntoView({ block })
    await new Promise(requestAnimationFrame)
  }
}
