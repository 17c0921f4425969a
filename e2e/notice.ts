import type { Page } from 'playwright-core'

/** Reads a notice and closes it: the next one may say the same, and nobody waits until it goes by itself. */
export const closeNotice = (page: Page, text: string) =>
  page.locator('.toast', { hasText: text }).getByRole('button', { name: 'Cerrar el aviso' }).click()
