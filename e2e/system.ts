/**
 * Starts the whole system for the journeys, which are tests in a real browser: a server with sample data in test mode,
 * and Chromium.
 *
 * Each journey file calls `startSystem()` once, and opens pages with `visit`. The server runs in the same process as
 * the journeys, so they can read and change the stored data directly through `db`.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Browser, type Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect } from 'vitest'
import { issueToken } from '../server/rights/signIns'
import { startServer } from '../server/main'
import { db } from '../server/store/store'

const PASSWORD = 'journey-password'
type Account = 'professional' | 'collaborator' | 'client'

/**
 * Chromium features that would start more processes for each window (suggestions for the address bar, and a spare
 * renderer), and double the time that a window takes to open.
 */
const SLOW_WINDOW_FEATURES = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  'SpareRendererForSitePerProcess',
]
/**
 * Features that Playwright disables by default. They are repeated here, because our `--disable-features` replaces
 * Playwright's.
 */
const PLAYWRIGHT_FEATURES = [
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
  /**
   * Opens the page signed in with this sample account, without using the sign-in form. The function `signIn` uses the
   * form.
   */
  as?: Account
  /** Uses the window size and touch input of a phone. */
  phone?: boolean
  language?: string
  timeZone?: string
  /**
   * Keeps animations at their normal speed. New dialogs ignore clicks during a short animation, as they do for real
   * users.
   */
  normalSpeed?: boolean
}

interface Mail {
  to: string
  subject: string
  text: string
  links: string[]
}

/**
 * Makes `getByText` ignore the announcements for screen readers, because they repeat texts that are visible elsewhere.
 */
const ignoreAnnouncements = (page: Page) => {
  const seek = page.getByText.bind(page)
  page.getByText = (...text) => seek(...text).and(page.locator(':not(p.sr-only)'))
}

/**
 * Starts a server with fresh sample data and a browser, for the journeys of one file. A journey fails if a page has
 * thrown an error. Each page of a failed journey is saved as a screenshot in `test-results`.
 */
export const startSystem = () => {
  let browser: Browser
  let server: Awaited<ReturnType<typeof startServer>>
  let folder: string
  const pageErrors: string[] = []
  const open: Page[] = []

  const start = (port = 0) =>
    startServer({ port, host: '127.0.0.1', dataDir: folder, demoPassword: PASSWORD, testMode: true })

  beforeAll(async () => {
    folder = await mkdtemp(join(tmpdir(), 'journey-'))
    server = await start()
    browser = await chromium.launch({
      executablePath: process.env.CHROMIUM,
      args: [`--disable-features=${[...PLAYWRIGHT_FEATURES, ...SLOW_WINDOW_FEATURES].join()}`],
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
    expect(pageErrors.splice(0), 'errors in the page').toEqual([])
  })
  afterAll(async () => {
    await browser?.close()
    await server?.stop()
    await rm(folder, { recursive: true, force: true })
  })

  const address = (path: string) => `http://127.0.0.1:${server.port}${path}`

  /** Signs in without the form, by storing in the browser what the app stores after a sign-in. */
  const storeSignIn = async (page: Page, account: Account) => {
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

  /**
   * Plays animations ten times as fast. New dialogs ignore clicks during an animation, so the journeys can click
   * earlier.
   */
  const speedUpAnimations = async (page: Page) => {
    // Only Chromium has DevTools sessions.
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
    /** Opens the path in a new window with its own storage. */
    async visit(
      path: string,
      { as, phone, language = 'es-ES', timeZone = 'Europe/Madrid', normalSpeed }: Visit = {},
    ) {
      const viewport = phone ? { width: 390, height: 844 } : { width: 1280, height: 860 }
      const context = await browser.newContext({
        viewport,
        hasTouch: phone,
        locale: language,
        timezoneId: timeZone,
      })
      context.on('page', ignoreAnnouncements)
      const page = await context.newPage()
      if (!normalSpeed) await speedUpAnimations(page)
      open.push(page)
      page.on('pageerror', error => pageErrors.push(String(error.stack ?? error)))
      if (as) await storeSignIn(page, as)
      await page.goto(address(path))
      return page
    },
    /** Returns the mails sent so far, the newest first. */
    mails: async (): Promise<Mail[]> => (await fetch(address('/outbox.json'))).json(),
    /** Stops the server while `work` runs, and starts it again with the same data. */
    async stopServerDuring(work: () => Promise<unknown>) {
      const { port } = server
      await server.stop()
      try {
        await work()
      } finally {
        server = await start(port)
      }
    },
    setClock: (now: string | null) => post('/test/clock', { now }),
    /** Makes the next calls of a method fail with this reason. `times` is the number of calls. */
    refuse: (method: string, reason: string, times = 1) => post('/test/refuse', { method, reason, times }),
  }

  async function post(path: string, body: object) {
    const headers = { 'content-type': 'application/json' }
    const response = await fetch(address(path), { method: 'POST', headers, body: JSON.stringify(body) })
    expect(response.ok).toBe(true)
  }
}
