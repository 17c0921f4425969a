import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Browser, type Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect } from 'vitest'
import { issueToken } from '../server/connection/signIns'
import { startServer } from '../server/main'
import { db } from '../server/store/store'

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
  /** Where this sample account has signed in before. The form itself is tried by `signIn`. */
  as?: Account
  /** A phone's window instead of a desk's. */
  phone?: boolean
  language?: string
  timeZone?: string
  /** Where the time counts for which a dialog that has just opened takes no press. */
  unhurried?: boolean
}

interface Mail {
  to: string
  subject: string
  text: string
  links: string[]
}

/** What is read out stands in the page a second time for a while: texts are looked for where people see them. */
const seekShown = (page: Page) => {
  const seek = page.getByText.bind(page)
  page.getByText = (...text) => seek(...text).and(page.locator(':not(p.sr-only)'))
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

  /** Leaves in the browser what it keeps of a sign-in. */
  const keepSignIn = async (page: Page, account: Account) => {
    const { _id: userId } = db.Users.findOne({ email: `${account}@example.com` })!
    const token = issueToken(userId)
    await page.goto(address('/outbox.json'))
    await page.evaluate(
      ([signIn, cookie]) => {
        localStorage.setItem('signIn', signIn!)
        document.cookie = cookie!
      },
      [JSON.stringify({ userId, token }), `reader=${token}; path=/cdn/storage`],
    )
  }

  /** Whatever moves does so ten times as fast, and a dialog takes presses that much sooner. */
  const hurry = async (page: Page) => {
    // Other browsers cannot be asked to.
    if (!('newCDPSession' in page.context())) return
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Animation.enable')
    await devtools.send('Animation.setPlaybackRate', { playbackRate: 10 })
  }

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
    async visit(
      path: string,
      { as, phone, language = 'es-ES', timeZone = 'Europe/Madrid', unhurried }: Visit = {},
    ) {
      const viewport = phone ? { width: 390, height: 844 } : { width: 1280, height: 860 }
      const context = await browser.newContext({
        viewport,
        hasTouch: phone,
        locale: language,
        timezoneId: timeZone,
      })
      context.on('page', seekShown)
      const page = await context.newPage()
      if (!unhurried) await hurry(page)
      open.push(page)
      page.on('pageerror', error => problems.push(String(error.stack ?? error)))
      if (as) await keepSignIn(page, as)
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
