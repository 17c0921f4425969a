const dialogOf = (element: Element) => element.closest('[role="dialog"], [role="alertdialog"]')
const buttonTextOf = (element: Element) => {
  const button = element.closest('button')
  return button?.ariaLabel ?? button?.textContent
}

/**
 * Ignores the second click of a double click if it would hit another button than the first click. This happens when the
 * first click changes the button, or opens a dialog in the same place. Called once, when the application starts.
 */
export const ignoreDoubleClicksOnOtherButtons = () => {
  let isOnButton = false
  let dialog: Element | null
  let buttonText: string | null | undefined
  document.addEventListener('mousedown', event => {
    const target = event.target as Element
    if (event.detail > 1) return isOnButton && event.preventDefault()
    isOnButton = !!target.closest('button')
    dialog = dialogOf(target)
    buttonText = buttonTextOf(target)
  })
  const ignoreWrongClick = (event: MouseEvent) => {
    const target = event.target as Element
    if (
      event.detail < 2 ||
      !isOnButton ||
      (dialogOf(target) === dialog && buttonTextOf(target) === buttonText)
    )
      return
    event.preventDefault()
    event.stopPropagation()
  }
  document.addEventListener('click', ignoreWrongClick, { capture: true })
}
