/**
 * Returns the top and bottom of the visible part of the window, in px. On phones, the keyboard covers the bottom, and
 * may move the top out of view.
 */
export const visibleArea = () => {
  const { offsetTop = 0, height = innerHeight, scale = 1 } = window.visualViewport ?? {}
  // If the user has zoomed in, the whole window counts as visible, because the user can move over the page.
  return scale > 1.01 ? { top: 0, bottom: innerHeight } : { top: offsetTop, bottom: offsetTop + height }
}

/**
 * Sets the CSS variables with the heights that are out of view, so that elements at the edges can avoid these areas.
 */
export const followVisibleArea = () => {
  const { style } = document.documentElement
  let hiddenBelow = 0
  const follow = () => {
    const { top, bottom } = visibleArea()
    const keyboardOpens = !hiddenBelow && bottom < innerHeight
    hiddenBelow = Math.max(0, innerHeight - bottom)
    style.setProperty('--pushed-away', `${top}px`)
    style.setProperty('--hidden-below', `${hiddenBelow}px`)
    // The dialog around the focused field may have become lower.
    if (keyboardOpens) document.activeElement?.scrollIntoView({ block: 'nearest' })
  }
  for (const event of ['resize', 'scroll']) window.visualViewport?.addEventListener(event, follow)
}
