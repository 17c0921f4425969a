import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Browser, type Page } from 'playwright-core'
import { CLIENT, plannedIn } from '../server/demo/core'
import { startServer } from '../server/main'
import { db, transaction } from '../server/store/store'

const PASSWORD = 'bench-password'
const CHANGES = 50

/** Returns the compressed size of all scripts that the first visit loads, in kB. */
const measureScripts = async (page: Page, address: string) => {
  const scripts = new Map<string, number>()
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Network.enable')
  const urls = new Map<string, string>()
  devTools.on('Network.responseReceived', ({ requestId, type, response }) => {
    if (type === 'Script') urls.set(requestId, response.url)
  })
  devTools.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    const url = urls.get(requestId)
    if (url) scripts.set(url, encodedDataLength)
  })
  await page.goto(address, { waitUntil: 'networkidle' })
  return [...scripts.values()].reduce((sum, size) => sum + size, 0) / 1000
}

/**
 * Opens a screen on a slow phone: for the first time or, if `isCached` is true, with the files in the browser's cache.
 * Returns the time until the awaited element appears, and the number of code files loaded until then.
 */
export const openOnSlowPhone = async (page: Page, address: string, awaited: string, isCached = false) => {
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Network.enable')
  if (!isCached) await devTools.send('Network.clearBrowserCache')
  const line = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 90_000 }
  await devTools.send('Network.emulateNetworkConditions', line)
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  let files = 0
  devTools.on('Network.requestWillBeSent', ({ type }) => {
    if (type === 'Script' || type === 'Stylesheet') files++
  })
  const opened = Date.now()
  await page.goto(address, { waitUntil: 'commit' })
  // Checks in every frame. `page.locator` would only check every half second.
  await page.waitForFunction(selector => !!document.querySelector(selector), awaited, { polling: 'raf' })
  return { time: Date.now() - opened, files }
}

/** Returns the median time from a change on the server until the page shows the new text. */
const timeRedraws = async (page: Page) => {
  const professional = db.Professionals.findOne({ 'personalData.email': 'professional@example.com' })!
  const times: number[] = []
  for (let change = 0; change < CHANGES; change++) {
    const name = `Laura ${change}`
    const shown = page.evaluate(
      wanted =>
        new Promise<number>(resolve => {
          new MutationObserver(
            () => document.querySelector('.user-name')?.textContent === wanted && resolve(Date.now()),
          ).observe(document.body, { subtree: true, childList: true, characterData: true })
        }),
      name,
    )
    await new Promise(resolve => setTimeout(resolve, 30))
    const changed = Date.now()
    transaction(() =>
      db.Professionals.change(professional._id, draft => void (draft.personalData!.name = name)),
    )
    times.push((await shown) - changed)
  }
  return times.toSorted((one, other) => one - other)[CHANGES >> 1]!
}

const signIn = async (page: Page, email: string) => {
  await page.getByLabel(/correo/i).fill(email)
  await page
    .getByLabel(/contraseña/i)
    .first()
    .fill(PASSWORD)
  await page.keyboard.press('Enter')
}

/** Returns the time until a visitor sees the public page of a trainer. */
const measureLanding = async (browser: Browser, address: string) => {
  const page = await browser.newPage({ locale: 'es-ES', viewport: { width: 390, height: 844 } })
  const { time } = await openOnSlowPhone(page, `${address}/demo/landing`, '#pricingSection')
  await page.close()
  return time
}

/** Plans a workout for every day of two years. The workouts of the first year are completed. */
const planYears = () => {
  const workout = db.CalEvents.findOne({ clientId: CLIENT, type: 'workout', completed: true })!
  transaction(() => {
    for (let day = -365; day < 365; day++)
      db.CalEvents.insert({ ...workout, _id: `bench${day}`, ...plannedIn(day), completed: day < 0 })
  })
}

/** Measures the home page of a client on a slow phone, at the first and at the second visit. */
const measureHome = async (browser: Browser, address: string) => {
  planYears()
  const page = await browser.newPage({ locale: 'es-ES', viewport: { width: 390, height: 844 } })
  await page.goto(`${address}/acceso`)
  await signIn(page, 'client@example.com')
  const start = 'article.next button.btn-primary-default'
  await page.locator(start).waitFor()
  const first = await openOnSlowPhone(page, `${address}/inicio`, start)
  const second = await openOnSlowPhone(page, `${address}/inicio`, start, true)
  return { first, second }
}

const CALENDARS = [
  ["A client's month", 'professional', `/clientes/${CLIENT}/planificacion`],
  ['The agenda', 'professional', '/agenda'],
  ["A client's own calendar", 'client', '/calendario'],
] as const

const ENTRY = '.day-mark, .agenda-entry'
/** Measures the time until the first calendar entry is visible, at the first and at the second visit. */
const measureCalendars = async (browser: Browser, address: string) => {
  const times: { name: string; first: number; second: number }[] = []
  for (const [name, account, path] of CALENDARS) {
    const page = await browser.newPage({ locale: 'es-ES', viewport: { width: 390, height: 844 } })
    await page.goto(`${address}/acceso`)
    await signIn(page, `${account}@example.com`)
    await page.waitForURL(url => !url.pathname.startsWith('/acceso'))
    const { time: first } = await openOnSlowPhone(page, address + path, ENTRY)
    const { time: second } = await openOnSlowPhone(page, address + path, ENTRY, true)
    times.push({ name, first, second })
    await page.close()
  }
  return times
}

export const measurePage = async () => {
  const folder = await mkdtemp(join(tmpdir(), 'bench-'))
  const server = await startServer({ port: 0, host: '127.0.0.1', dataDir: folder, demoPassword: PASSWORD })
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM })
  try {
    const page = await browser.newPage({ locale: 'es-ES' })
    const script = await measureScripts(page, `${server.address}/acceso-profesionales`)
    await signIn(page, 'professional@example.com')
    await page.locator('.user-name').waitFor()
    const redraw = await timeRedraws(page)
    const list = await openOnSlowPhone(page, `${server.address}/clientes`, '#mainTable tbody tr')
    const landing = await measureLanding(browser, server.address)
    const calendars = await measureCalendars(browser, server.address)
    return { script, redraw, list, landing, calendars, home: await measureHome(browser, server.address) }
  } finally {
    await browser.close()
    await server.stop()
    await rm(folder, { recursive: true, force: true })
  }
}
