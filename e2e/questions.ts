import type { Page } from 'playwright-core'

/** Answers the question on screen; its buttons may be called like the one that has asked. */
export const answer = (page: Page, name: string) =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).last().click()
