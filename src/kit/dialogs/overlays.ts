/** Returns the element that contains all dialogs and messages. It is beside the application's own root element. */
export const overlays = () => {
  const present = document.getElementById('overlays')
  if (present) return present
  const region = document.createElement('div')
  region.id = 'overlays'
  return document.body.appendChild(region)
}
