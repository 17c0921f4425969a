// Reaching the server takes as long as fetching the application: both begin at once. An application that was at hand
// already may have been faster, and has a line of its own.
if (!('firstSocket' in window))
  window.firstSocket = new WebSocket(`${location.origin.replace(/^http/, 'ws')}/socket`)
const isSignedIn = localStorage.getItem('signIn')
const fetchAhead = (as, href) => {
  const link = Object.assign(document.createElement('link'), { rel: 'preload', href, crossOrigin: '' })
  link.as = as
  document.head.append(link)
}
// So do the texts, of which whoever comes to sign in needs few. A wrong guess costs time alone.
const isAtDoor = /^\/(acceso(-profesionales)?)?$/.test(location.pathname) && !isSignedIn
fetchAhead('fetch', `/texts/${isAtDoor ? 'door/' : ''}${/^es/.test(navigator.language) ? 'es' : 'en'}.json`)
// And so does the code of the screen at this address, for whoever is signed in and will see it.
if (isSignedIn)
  for (const file of JSON.parse(document.getElementById('ahead')?.textContent ?? '[]'))
    fetchAhead(file.endsWith('.css') ? 'style' : 'script', `/${file}`)
