// Replaces the script of the form service on a local server: shows the form in a frame, and calls a function of the
// page when the form was submitted.
for (const place of document.querySelectorAll('[data-tf-widget]:empty')) {
  const { tfWidget, tfIframeProps, tfOnSubmit } = place.dataset
  const frame = document.createElement('iframe')
  for (const [name, value] of (tfIframeProps ?? '').split(',').map(pair => pair.split('=')))
    if (value) frame.setAttribute(name.trim(), value)
  frame.src = `/forms/${tfWidget}`
  frame.allowFullscreen = true
  frame.style = 'width: 100%; height: 100%; border: 0'
  place.append(frame)
  addEventListener('message', function hear({ source, data }) {
    if (!frame.isConnected) return removeEventListener('message', hear)
    if (source === frame.contentWindow && data === 'form-sent') window[tfOnSubmit]?.({ formId: tfWidget })
  })
}
