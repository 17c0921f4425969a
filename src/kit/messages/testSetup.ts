/** Runs before every test file (see `vite.config.ts`). */
import { afterAll, vi } from 'vitest'

/** By default, tests wait for one second. That is too short on a busy computer, such as while all checks run. */
const WAIT = 60_000
const { waitFor } = vi
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { timeout: WAIT, ...options })
if (globalThis.document) (await import('@testing-library/vue')).configure({ asyncUtilTimeout: WAIT })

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
