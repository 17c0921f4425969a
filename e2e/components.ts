import type { Page } from 'playwright-core'

/** Shows those parts on the page of components that one file holds: to draw all of them takes seconds. */
export const showComponents = async (page: Page, file: string) => {
  const others = new RegExp(`/(?!${file}\\.)\\w+\\.showcase-[^/]+\\.js$`)
  await page.route(others, route =>
    route.fulfill({ contentType: 'text/javascript', body: 'export default { render: () => null }' }),
  )
  await page.getByText('Components', { exact: true }).click()
  await page.getByLabel('Piece').selectOption('Kit')
}
