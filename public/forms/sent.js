// On the page that thanks for an answer: tells the page around it.
parent.postMessage('form-sent', location.origin)
