const layerOf = (element: Element) => element.closest('[role="dialog"], [role="alertdialog"]')

/**
 * The second press of a double click on a button may meet what the first has opened, such as a question: it selects
 * no text there, and answers nothing.
 */
export const keepDoubleClicksToTheirButton = () => {
  let isOnButton = false
  let layer: Element | null
  document.addEventListener('mousedown', event => {
    const target = event.target as Element
    if (event.detail > 1) return isOnButton && event.preventDefault()
    isOnButton = !!target.closest('button')
    layer = layerOf(target)
  })
  const holdBack = (event: MouseEvent) => {
    if (event.detail < 2 || !isOnButton || layerOf(event.target as Element) === layer) return
    event.preventDefault()
    event.stopPropagation()
  }
  document.addEventListener('click', holdBack, { capture: true })
}
