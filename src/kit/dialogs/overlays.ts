/** The one region beside the application's own, for everything that lies over the page. */
export const overlays = () => {
  const present = document.getElementById('overlays')
  if (present) return present
  const region = document.createElement('div')
  region.id = 'overlays'
  return document.body.appendChild(region)
}
