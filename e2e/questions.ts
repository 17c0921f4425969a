import type { Page } from 'playwright-core'

/** Clicks a button of the open question. The page behind the question may have a button with the same name. */
export const answer = (page: Page, name: string) =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).last().click()
