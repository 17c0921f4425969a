import { afterAll } from 'vitest'

/** Toasts look for the bars that they would cover, and the DOM of the tests has no layout. */
if (globalThis.document) document.elementsFromPoint ??= () => []

/** Removes toasts that a test has left. They would look for their position after the DOM is gone. */
afterAll(async () => {
  if (!globalThis.document?.querySelector('.toast')) return
  const [{ nextTick }, { toasts }] = await Promise.all([import('vue'), import('./toasts')])
  toasts.splice(0)
  await nextTick()
})
