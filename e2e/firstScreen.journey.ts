import { expect, it } from 'vitest'
import { startSystem } from './system'

const { visit, address } = startSystem()

it('a trainer clicks a button whose dialog cannot be loaded, and the next click loads and opens it', async () => {
  const page = await visit('/', { as: 'professional' })
  let isDown = true
  await page.route('**/assets/*odals-*.js', route => (isDown ? route.abort() : route.continue()))
  await page.goto(address('/clientes'))
  const add = page.getByRole('button', { name: 'Añadir cliente' })
  await add.click()
  await page.locator('.toast').waitFor()
  isDown = false
  await add.click()
  await page.getByRole('dialog').waitFor()
})

it('a visitor sees the sign-in page with a small file of texts, and other pages once the full file can be loaded', async () => {
  const page = await visit('/acceso', { language: 'en-GB' })
  let isDown = true
  await page.route(/\/texts\/e[ns]\.json/, route => (isDown ? route.abort() : route.continue()))
  await page.reload()
  await page.getByRole('button', { name: 'Sign in' }).waitFor()
  expect(await page.locator('body').innerText()).not.toMatch(/\b[a-z]+\.[A-Z]{3,}/)
  await page.context().setOffline(true)
  await page.locator('[href="/recuperar-contrasena"]').click()
  await page.getByText('You need an internet connection to open this page.').waitFor()
  isDown = false
  await page.context().setOffline(false)
  await page.getByText('Send the link').waitFor()
})

it('a visitor loads at most 90 kB of compressed scripts with the first page', async () => {
  const page = await visit('/acceso-profesionales')
  await page.waitForLoadState('networkidle')
  const sizes = await page.evaluate(() =>
    (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ name }) => name.endsWith('.js'))
      .map(({ encodedBodySize }) => encodedBodySize),
  )
  expect(sizes.reduce((sum, size) => sum + size, 0)).toBeLessThan(90_000)
})

it('a trainer leaves for another address while a page is loading, and the browser opens that address', async () => {
  const page = await visit('/inicio-profesional', { as: 'professional' })
  await page.getByRole('link', { name: 'Biblioteca' }).waitFor()
  let leave = () => {}
  const isLeaving = new Promise<void>(resolve => (leave = resolve))
  // Firefox cancels the downloads of a page as soon as the user leaves.
  await page.route('**/assets/*.js', route => isLeaving.then(() => route.abort()))
  await page.route('**/outbox', async route => {
    leave()
    await new Promise(resolve => setTimeout(resolve, 1000))
    await route.continue()
  })
  await page.getByRole('link', { name: 'Biblioteca' }).click()
  await page.evaluate(() => location.assign('/outbox'))
  await page.waitForURL('**/outbox')
})
