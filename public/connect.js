// Runs before the application is loaded, and starts what takes long: the connection to the server, and the download of
// the texts and of the code for the current page. If the application is in the browser's cache, it may start before
// this script, and open the connection itself. `window` then has the property `firstSocket`.
if (!('firstSocket' in window))
  window.firstSocket = new WebSocket(`${location.origin.replace(/^http/, 'ws')}/socket`)
const isSignedIn = localStorage.getItem('signIn')
const fetchAhead = (as, href) => {
  const link = Object.assign(document.createElement('link'), { rel: 'preload', href, crossOrigin: '' })
  link.as = as
  document.head.append(link)
}
// The sign-in pages need few texts, which have their own file. If this script chooses the wrong file, the application
// loads the right one later.
const isAtDoor = /^\/(acceso(-profesionales)?)?$/.test(location.pathname) && !isSignedIn
fetchAhead('fetch', `/texts/${isAtDoor ? 'door/' : ''}${/^es/.test(navigator.language) ? 'es' : 'en'}.json`)
// The server lists the code files of the current page in the element `ahead`. Visitors do not need these files, because
// they see the sign-in page instead.
if (isSignedIn)
  for (const file of JSON.parse(document.getElementById('ahead')?.textContent ?? '[]'))
    fetchAhead(file.endsWith('.css') ? 'style' : 'script', `/${file}`)
