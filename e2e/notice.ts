import type { Page } from 'playwright-core'

/**
 * Waits for the notice with this text and closes it. A later notice with the same text can then be told apart from it.
 */
export const closeNotice = (page: Page, text: string) =>
  page.locator('.toast', { hasText: text }).getByRole('button', { name: 'Cerrar el aviso' }).click()
