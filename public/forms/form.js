// Runs inside the frame of a form. Sends the answers without leaving the page, so that the browser's history stays as
// it is, and then tells the page that contains the frame.
const form = document.forms[0]
form.addEventListener('submit', async event => {
  event.preventDefault()
  const body = new FormData(form)
  form.inert = true
  const isSent = await fetch(location.href, { method: 'POST', body }).then(
    ({ ok }) => ok,
    () => false,
  )
  form.inert = false
  if (!isSent) return alert('No se ha podido enviar. Vuelve a intentarlo.')
  form.outerHTML = '<p role="status"><strong>¡Gracias! Hemos recibido tu respuesta.</strong></p>'
  parent.postMessage('form-sent', location.origin)
})
