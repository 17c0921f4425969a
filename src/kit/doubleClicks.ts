/**
 * The second press of a double click on a button may meet what the first has opened, such as the text of a dialog: it
 * selects nothing there.
 */
export const keepDoubleClicksFromSelecting = () => {
  let isOnButton = false
  document.addEventListener('mousedown', event => {
    if (event.detail < 2) isOnButton = !!(event.target as Element).closest('button')
    else if (isOnButton) event.preventDefault()
  })
}
