import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { startServer } from '../server/main'
import { openOnSlowPhone } from './page'

const PASSWORD = 'bench-password'
/**
 * Texts to type into the search field. Each text changes the first rows of the list, which shows that the search has
 * finished.
 */
const SEARCH_TEXTS = ['g', 'gu', 'güe', 'b', 'be', 'ben', 'benn', 's', 'sa', 'sam', '']
const SORT_BUTTONS = ['nameSort', 'planSort', 'activeDateSort', 'lastActSort']
const FILTERS = ['canceled', 'issue', 'past_due', 'online']

/** Returns the time from an action on the page until the new rows are painted. */
const timeRows = (page: Page, [kind, value]: [string, string]) =>
  page.evaluate(
    async ([kind, value]) => {
      const list = document.querySelector('#mainTable tbody')!
      const before = list.textContent
      const start = performance.now()
      if (kind === 'type') {
        const field = document.querySelector<HTMLInputElement>('#mainTable [type="search"]')!
        field.value = value!
        field.dispatchEvent(new Event('input', { bubbles: true }))
      } else document.querySelector<HTMLElement>(value!)!.click()
      while (list.textContent === before) {
        if (performance.now() - start > 10_000)
          throw new Error(`The client list did not change after "${value}"`)
        await new Promise(done => setTimeout(done))
      }
      await new Promise(done => requestAnimationFrame(() => setTimeout(done)))
      return performance.now() - start
    },
    [kind, value],
  )

const slowest = async (page: Page, actions: [string, string][]) => {
  const times: number[] = []
  for (const action of actions) times.push(await timeRows(page, action))
  return Math.max(...times)
}

/** Measures the trainers' home page and the client list with 5,000 clients. */
export const measureClientList = async () => {
  const folder = await mkdtemp(join(tmpdir(), 'bench-'))
  process.env.DEMO_CLIENTS = '5000'
  const server = await startServer({ port: 0, host: '127.0.0.1', dataDir: folder, demoPassword: PASSWORD })
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM })
  try {
    const context = await browser.newContext({ locale: 'es-ES' })
    const page = await context.newPage()
    await page.goto(`${server.address}/acceso`)
    await page.locator('[type="email"]').fill('professional@example.com')
    await page.locator('[type="password"]').fill(PASSWORD)
    await page.keyboard.press('Enter')
    await page.waitForURL(url => !url.pathname.startsWith('/acceso'))
    const phone = await context.newPage()
    const next = '#professionalNextTasks li'
    const { time: home } = await openOnSlowPhone(phone, `${server.address}/inicio-profesional`, next)
    await phone.close()
    await page.goto(`${server.address}/clientes`)
    await page.locator('#mainTable tbody tr').first().waitFor()
    const letter = await slowest(
      page,
      SEARCH_TEXTS.map(text => ['type', text]),
    )
    const sorting = await slowest(
      page,
      SORT_BUTTONS.map(head => ['click', `#${head}`]),
    )
    await page.getByRole('button', { name: 'Filtros' }).click()
    await page.locator('#filterModal [name="online"]').waitFor()
    const filter = await slowest(
      page,
      FILTERS.map(name => ['click', `#filterModal [name="${name}"]`]),
    )
    return {
      home,
      list: { 'slowest letter': letter, 'slowest sorting': sorting, 'slowest filter': filter },
    }
  } finally {
    await browser.close()
    await server.stop()
    await rm(folder, { recursive: true, force: true })
  }
}
