/** Returns the dialog or the row of a list that contains the element. */
const placeOf = (element: Element) => element.closest('[role="dialog"], [role="alertdialog"], tr, li')
const buttonTextOf = (element: Element) => {
  const button = element.closest('button')
  return button?.ariaLabel ?? button?.textContent
}

/**
 * Ignores the second click of a double click if it would hit another button than the first click. This happens when the
 * first click changes the button, opens a dialog in the same place, or removes a row of a list, so that the next row
 * moves up. Called once, when the application starts.
 */
export const ignoreDoubleClicksOnOtherButtons = () => {
  let isOnButton = false
  let place: Element | null
  let buttonText: string | null | undefined
  document.addEventListener('mousedown', event => {
    const target = event.target as Element
    if (event.detail > 1) return isOnButton && event.preventDefault()
    isOnButton = !!target.closest('button')
    place = placeOf(target)
    buttonText = buttonTextOf(target)
  })
  const ignoreWrongClick = (event: MouseEvent) => {
    const target = event.target as Element
    if (event.detail < 2 || !isOnButton || (placeOf(target) === place && buttonTextOf(target) === buttonText))
      return
    event.preventDefault()
    event.stopPropagation()
  }
  document.addEventListener('click', ignoreWrongClick, { capture: true })
}
