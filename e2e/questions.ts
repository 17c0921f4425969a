import type { Page } from 'playwright-core'

/** Clicks a button of the open confirmation dialog. The page behind the dialog may have a button with the same name. */
export const answer = (page: Page, name: string) =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).last().click()
