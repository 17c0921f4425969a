/**
 * Returns the top and bottom of the visible part of the window, in px. On phones, the keyboard covers the bottom, and
 * may move the top out of view.
 */
export const visibleArea = () => {
  const { offsetTop = 0, height = innerHeight, scale = 1 } = window.visualViewport ?? {}
  // If the user has zoomed in, returns the whole window, because the user can scroll to the rest.
  return scale > 1.01 ? { top: 0, bottom: innerHeight } : { top: offsetTop, bottom: offsetTop + height }
}

/**
 * Keeps two CSS variables up to date, so that elements at the edges stay visible: `--pushed-away` is the height at the
 * top of the window that is out of view, and `--hidden-below` the height at the bottom. Called once, when the
 * application starts.
 */
export const followVisibleArea = () => {
  const { style } = document.documentElement
  let hiddenBelow = 0
  const update = () => {
    const { top, bottom } = visibleArea()
    const keyboardOpens = !hiddenBelow && bottom < innerHeight
    hiddenBelow = Math.max(0, innerHeight - bottom)
    style.setProperty('--pushed-away', `${top}px`)
    style.setProperty('--hidden-below', `${hiddenBelow}px`)
    // The dialog around the focused field becomes lower when the keyboard opens, which may hide the field.
    if (keyboardOpens) document.activeElement?.scrollIntoView({ block: 'nearest' })
  }
  for (const event of ['resize', 'scroll']) window.visualViewport?.addEventListener(event, update)
}
