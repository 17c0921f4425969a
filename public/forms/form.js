// Sends the answer as the form service does, without a step in the browser's history, and tells the page around it.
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
