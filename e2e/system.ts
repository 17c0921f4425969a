import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Browser, type Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect } from 'vitest'
import { startServer } from '../server/main'

const PASSWORD = 'journey-password'
type Account = 'professional' | 'collaborator' | 'client'

/**
 * What the browser would start for each window: two pages for the suggestions of its address bar, and a process in
 * reserve. Together they take as long as ours.
 */
const OF_WINDOWS = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  'SpareRendererForSitePerProcess',
]
/** What Playwright turns off by itself, unless it is given another list. */
const OF_BROWSERS = [
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
]

interface Visit {
  /** Signs in as this sample account before the page is handed over. */
  as?: Account
  /** A phone's window instead of a desk's. */
  phone?: boolean
  language?: string
  timeZone?: string
}

interface Mail {
  to: string
  subject: string
  text: string
  links: string[]
}

/** A server with fresh sample data and a browser, for the journeys of one file. */
export const startSystem = () => {
  let browser: Browser
  let server: Awaited<ReturnType<typeof startServer>>
  let folder: string
  const problems: string[] = []
  const open: Page[] = []

  const start = (port = 0) =>
    startServer({ port, host: '127.0.0.1', dataDir: folder, demoPassword: PASSWORD, testMode: true })

  beforeAll(async () => {
    folder = await mkdtemp(join(tmpdir(), 'journey-'))
    server = await start()
    browser = await chromium.launch({
      executablePath: process.env.CHROMIUM || '/usr/bin/chromium',
      args: [`--disable-features=${[...OF_BROWSERS, ...OF_WINDOWS].join()}`],
    })
  })
  afterEach(async ({ task }) => {
    const failed = task.result?.state === 'fail' ? open : []
    await Promise.all(
      failed.map((page, at) =>
        page.screenshot({ path: `test-results/${task.name.replace(/\W+/g, '-')}-${at}.png` }),
      ),
    )
    await Promise.all(open.splice(0).map(page => page.context().close()))
    expect(problems.splice(0), 'errors in the page').toEqual([])
  })
  afterAll(async () => {
    await browser?.close()
    await server?.stop()
    await rm(folder, { recursive: true, force: true })
  })

  const address = (path: string) => `http://127.0.0.1:${server.port}${path}`

  const signIn = async (page: Page, account: Account) => {
    await page.goto(address('/acceso'))
    await page.getByLabel(/correo|e-?mail/i).fill(`${account}@example.com`)
    await page
      .getByLabel(/contraseña|password/i)
      .first()
      .fill(PASSWORD)
    await page.keyboard.press('Enter')
    await page.waitForURL(url => !url.pathname.startsWith('/acceso'))
  }

  return {
    address,
    password: PASSWORD,
    signIn,
    /** A window with storage of its own, at the given path. */
    async visit(path: string, { as, phone, language = 'es-ES', timeZone = 'Europe/Madrid' }: Visit = {}) {
      const viewport = phone ? { width: 390, height: 844 } : { width: 1280, height: 860 }
      const context = await browser.newContext({
        viewport,
        hasTouch: phone,
        locale: language,
        timezoneId: timeZone,
      })
      const page = await context.newPage()
      open.push(page)
      page.on('pageerror', error => problems.push(String(error.stack ?? error)))
      if (as) await signIn(page, as)
      await page.goto(address(path))
      return page
    },
    /** The mails sent so far, newest first. */
    mails: async (): Promise<Mail[]> => (await fetch(address('/outbox.json'))).json(),
    /** Stops the server while something happens, and starts it again with the same data. */
    async interrupt(meanwhile: () => Promise<unknown>) {
      const { port } = server
      await server.stop()
      try {
        await meanwhile()
      } finally {
        server = await start(port)
      }
    },
    setClock: (now: string | null) => post('/test/clock', { now }),
    /** Makes the next calls of a method fail with this reason. */
    refuse: (method: string, reason: string, times = 1) => post('/test/refuse', { method, reason, times }),
  }

  async function post(path: string, body: object) {
    const headers = { 'content-type': 'application/json' }
    const response = await fetch(address(path), { method: 'POST', headers, body: JSON.stringify(body) })
    expect(response.ok).toBe(true)
  }
}
