// Reaching the server takes as long as fetching the application: both begin at once.
window.firstSocket = new WebSocket(`${location.origin.replace(/^http/, 'ws')}/socket`)
