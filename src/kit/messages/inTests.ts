import { afterAll } from 'vitest'

/** Pages of tests have no layout in which a notice could find what it would cover. */
if (globalThis.document) document.elementsFromPoint ??= () => []

/** A notice that a test has left would go on looking for its place when there is no page any more. */
afterAll(async () => {
  if (!globalThis.document?.querySelector('.toast')) return
  const [{ nextTick }, { toasts }] = await Promise.all([import('vue'), import('./toasts')])
  toasts.splice(0)
  await nextTick()
})
