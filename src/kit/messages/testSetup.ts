/** Runs before every test file (see `vite.config.ts`). */
import { afterAll } from 'vitest'

/**
 * Toasts call `elementsFromPoint` to find bars below them. The DOM of the tests has no layout and lacks this function.
 */
if (globalThis.document) document.elementsFromPoint ??= () => []

/** Removes the toasts that are still shown. Their timer would otherwise use the DOM after the end of the tests. */
afterAll(async () => {
  if (!globalThis.document?.querySelector('.toast')) return
  const [{ nextTick }, { toasts }] = await Promise.all([import('vue'), import('./toasts')])
  toasts.splice(0)
  await nextTick()
})
