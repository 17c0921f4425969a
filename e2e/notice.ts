import type { Page } from 'playwright-core'

/** Waits for a notice and closes it, because the next one may have the same text. */
export const closeNotice = (page: Page, text: string) =>
  page.locator('.toast', { hasText: text }).getByRole('button', { name: 'Cerrar el aviso' }).click()
