/** The stretch of the window that can be seen: a phone's keyboard covers the bottom, and may push the top away. */
export const visibleArea = () => {
  const { offsetTop = 0, height = innerHeight, scale = 1 } = window.visualViewport ?? {}
  // Who has zoomed in moves over the page by hand.
  return scale > 1.01 ? { top: 0, bottom: innerHeight } : { top: offsetTop, bottom: offsetTop + height }
}

/** Tells the styles what is out of sight: whatever is fixed to an edge keeps clear of it. */
export const followVisibleArea = () => {
  const { style } = document.documentElement
  let hiddenBelow = 0
  const follow = () => {
    const { top, bottom } = visibleArea()
    const keyboardOpens = !hiddenBelow && bottom < innerHeight
    hiddenBelow = Math.max(0, innerHeight - bottom)
    style.setProperty('--pushed-away', `${top}px`)
    style.setProperty('--hidden-below', `${hiddenBelow}px`)
    // The dialog around it has just become lower.
    if (keyboardOpens) document.activeElement?.scrollIntoView({ block: 'nearest' })
  }
  for (const event of ['resize', 'scroll']) window.visualViewport?.addEventListener(event, follow)
}
