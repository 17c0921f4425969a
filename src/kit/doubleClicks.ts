const layerOf = (element: Element) => element.closest('[role="dialog"], [role="alertdialog"]')
const wordsOn = (element: Element) => {
  const button = element.closest('button')
  return button?.ariaLabel ?? button?.textContent
}

/**
 * Ignores the second click of a double click if it would hit another button than the first click. This happens when the
 * first click changes the button, or opens a dialog in the same place. Called once, when the application starts.
 */
export const keepDoubleClicksToTheirButton = () => {
  let isOnButton = false
  let layer: Element | null
  let words: string | null | undefined
  document.addEventListener('mousedown', event => {
    const target = event.target as Element
    if (event.detail > 1) return isOnButton && event.preventDefault()
    isOnButton = !!target.closest('button')
    layer = layerOf(target)
    words = wordsOn(target)
  })
  const holdBack = (event: MouseEvent) => {
    const target = event.target as Element
    if (event.detail < 2 || !isOnButton || (layerOf(target) === layer && wordsOn(target) === words)) return
    event.preventDefault()
    event.stopPropagation()
  }
  document.addEventListener('click', holdBack, { capture: true })
}
