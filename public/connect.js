// Reaching the server takes as long as fetching the application: both begin at once. An application that was at hand
// already may have been faster, and has a line of its own.
if (!('firstSocket' in window))
  window.firstSocket = new WebSocket(`${location.origin.replace(/^http/, 'ws')}/socket`)
