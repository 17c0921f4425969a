import type { Page } from 'playwright-core'

/** Opens the component showcase with only the components of one file, because rendering all of them takes seconds. */
export const showComponents = async (page: Page, file: string) => {
  const others = new RegExp(`/(?!${file}\\.)\\w+\\.showcase-[^/]+\\.js$`)
  await page.route(others, route =>
    route.fulfill({ contentType: 'text/javascript', body: 'export default { render: () => null }' }),
  )
  await page.getByText('Components', { exact: true }).click()
  await page.getByLabel('Piece').selectOption('Kit')
}
