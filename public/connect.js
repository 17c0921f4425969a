// Runs before the application is loaded, and starts what takes long: the connection to the server, and the download of
// the texts and of the code for the current page. An application that comes from the browser's cache may start first.
// It has opened its own connection then, so this script does not open a second one.
if (!('firstSocket' in window))
  window.firstSocket = new WebSocket(`${location.origin.replace(/^http/, 'ws')}/socket`)
const isSignedIn = localStorage.getItem('signIn')
const fetchAhead = (as, href) => {
  const link = Object.assign(document.createElement('link'), { rel: 'preload', href, crossOrigin: '' })
  link.as = as
  document.head.append(link)
}
// The sign-in pages need few texts, which have their own file. After a wrong guess, the application loads the right
// file.
const isAtDoor = /^\/(acceso(-profesionales)?)?$/.test(location.pathname) && !isSignedIn
fetchAhead('fetch', `/texts/${isAtDoor ? 'door/' : ''}${/^es/.test(navigator.language) ? 'es' : 'en'}.json`)
// The server lists the files of the current page in the element `ahead`. Visitors would be sent to the sign-in page, so
// this is only for signed-in users.
if (isSignedIn)
  for (const file of JSON.parse(document.getElementById('ahead')?.textContent ?? '[]'))
    fetchAhead(file.endsWith('.css') ? 'style' : 'script', `/${file}`)
