import type { Page } from 'playwright-core'

/**
 * Waits for the notice with this text and closes it. Afterwards, the test can wait for another notice with the same
 * text.
 */
export const closeNotice = (page: Page, text: string) =>
  page.locator('.toast', { hasText: text }).getByRole('button', { name: 'Cerrar el aviso' }).click()
