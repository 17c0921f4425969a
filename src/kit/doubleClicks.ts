const textOf = (button: Element | null) => button?.ariaLabel ?? button?.textContent

/**
 * Ignores the second click of a double click if it would hit another button than the first click. This happens when the
 * first click changes the button, opens a dialog in the same place, or removes a row of a list, so that the next row
 * moves up. Called once, when the application starts.
 */
export const ignoreDoubleClicksOnOtherButtons = () => {
  let button: Element | null = null
  let text: string | null | undefined
  document.addEventListener('mousedown', event => {
    if (event.detail > 1) return button && event.preventDefault()
    button = (event.target as Element).closest('button')
    text = textOf(button)
  })
  const ignoreWrongClick = (event: MouseEvent) => {
    const hit = (event.target as Element).closest('button')
    if (event.detail < 2 || !button || (hit === button && textOf(hit) === text)) return
    event.preventDefault()
    event.stopPropagation()
  }
  document.addEventListener('click', ignoreWrongClick, { capture: true })
}
