import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { expect, it } from 'vitest'
import { CLIENT } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const system = startSystem()
const PROGRESS_PAGE = '/clientes/sampleClient01/evolucion'

const confirm = (page: Page) => answer(page, 'Eliminar')

it('a client records a weight, and the trainer sees it at once and deletes it', async () => {
  const [client, trainer] = await Promise.all([
    system.visit('/metricas', { as: 'client', phone: true }),
    system.visit(PROGRESS_PAGE, { as: 'professional' }),
  ])
  const current = trainer.locator('.measure-panel dd').nth(1)
  const before = await current.textContent()

  await client.getByRole('button', { name: 'Registrar medidas' }).click()
  await client.getByLabel('Peso (kg)').pressSequentially('312,5')
  await system.refuse('newBodyStats', 'Ahora no puede ser')
  await client.getByRole('button', { name: 'Guardar' }).click()
  await client.getByText('Ahora no puede ser').waitFor()
  expect(await client.getByLabel('Peso (kg)').inputValue()).toBe('312,5')
  await client.getByRole('button', { name: 'Guardar' }).click()
  await client.waitForURL('**/metricas')
  await trainer.locator('dd', { hasText: '312,5 kg' }).waitFor()

  await trainer
    .getByRole('button', { name: /^Eliminar el registro/ })
    .first()
    .click()
  await confirm(trainer)
  await trainer.locator('dd', { hasText: before!.trim() }).first().waitFor()
  await client.getByRole('cell', { name: '312,5', exact: true }).waitFor({ state: 'detached' })
})

it('a trainer adds a measure with a goal, deletes it, and sees the weight again', async () => {
  const page = await system.visit(PROGRESS_PAGE, { as: 'professional' })
  const heading = (name: string) => page.getByRole('heading', { name }).waitFor()
  await page.getByRole('button', { name: 'Nueva medida' }).click()
  await page.getByLabel('Nombre').fill('Flexibilidad')
  await page.getByLabel('Unidad').selectOption('Otro')
  await page.getByLabel('Otra unidad').fill('dedos')
  await page.getByLabel('Ahora').fill('-3,5')
  await page.getByRole('button', { name: 'Añadir' }).click()
  await page.getByRole('button', { name: 'Flexibilidad' }).click()
  await heading('Flexibilidad (dedos)')
  expect(await page.locator('.measure-panel dd').first().textContent()).toContain('-3,5 dedos')

  const panel = page.locator('.measure-panel')
  await panel.getByRole('button', { name: 'Cambiar el objetivo' }).click()
  await page.keyboard.type('0')
  await page.keyboard.press('Escape')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Seguir aquí' }).click()
  await system.refuse('updateMetricGoal', 'Ahora no puede ser')
  await page.keyboard.press('Enter')
  await page.getByText('Ahora no puede ser').waitFor()
  await page.keyboard.press('Enter')
  await panel.getByText('0 dedos').waitFor()

  await panel.getByRole('button', { name: 'Eliminar medida' }).click()
  await confirm(page)
  await heading('Peso (kg)')
  await panel.getByRole('button', { name: 'Cambiar el objetivo' }).click()
  await page.keyboard.type('669')
  await page.keyboard.press('Enter')
  await panel.getByText('El máximo es 400').waitFor()
})

it('a client saves photos before they are uploaded, and they appear upright', async () => {
  const noise = { type: 'gaussian', mean: 128, sigma: 30 } as const
  const landscape = sharp({ create: { width: 1600, height: 1200, channels: 3, background: '#fff', noise } })
  const photo = await landscape.withMetadata({ orientation: 6 }).jpeg().toBuffer()
  const setsOfPhotos = () => db.Clients.findOne(CLIENT)!.evolution!.photos!.length
  const before = setsOfPhotos()
  const page = await system.visit('/inicio/anteriores', { as: 'client', phone: true })
  await page
    .getByRole('button', { name: /^Fotos/ })
    .first()
    .click()
  await page.getByRole('button', { name: 'Añadir fotos' }).click()
  let deliver = () => {}
  const delivered = new Promise<void>(resolve => (deliver = resolve))
  await page.route('**/upload/Images/**', async route => {
    await delivered
    await route.continue()
  })
  const views = page.locator('.file-upload input[type=file]:not([capture])')
  await views.nth(1).setInputFiles({ name: 'IMG_0042.JPG', mimeType: 'image/jpeg', buffer: photo })
  await page.getByRole('button', { name: 'Guardar' }).click()
  await page.getByText('Guardado en este dispositivo').waitFor()
  await page.waitForURL('**/fotos?*')
  await page.getByRole('progressbar').waitFor()
  deliver()
  const thumbnail = page.getByRole('img', { name: 'De lado' }).first()
  await thumbnail.waitFor()
  const isUpright = (image: Element) => {
    const { naturalWidth, naturalHeight } = image as HTMLImageElement
    return naturalHeight > naturalWidth
  }
  await expect.poll(() => thumbnail.evaluate(isUpright)).toBe(true)
  await expect.poll(setsOfPhotos).toBe(before + 1)
  await thumbnail.click()
  await page.getByRole('img', { name: 'Foto' }).waitFor()
  await page.getByRole('button', { name: 'Cerrar', exact: true }).click()
  await page
    .getByRole('button', { name: /^Eliminar las fotos/ })
    .first()
    .click()
  await confirm(page)
  await page.getByText('Las fotos se han eliminado.').waitFor()
  await page.getByRole('button', { name: 'Volver' }).click()
  await page.waitForURL('**/inicio/anteriores')
})

it('a client saves measures and photos offline, cancels the sending, and finds them in the form again', async () => {
  const page = await system.visit('/metricas/nuevas', { as: 'client', phone: true })
  const save = () => page.getByRole('button', { name: 'Guardar' }).click()
  const weight = page.getByLabel('Peso (kg)')
  await weight.fill('81,5')
  // Saving opens another page. The code of that page has to be loaded before the device goes offline.
  await page.reload()
  const loaded = () => page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name))
  await expect
    .poll(loaded, { timeout: 20_000 })
    .toContainEqual(expect.stringMatching(/\/assets\/metrics-.+\.js/))
  await expect.poll(() => weight.inputValue()).toBe('81,5')
  await page.context().setOffline(true)
  await save()
  await page.waitForURL('**/metricas')
  const open = () => page.getByRole('button', { name: 'Registrar medidas' }).click()
  await open()
  await weight.fill('82')
  await save()
  const cancelSending = (what: string) =>
    page.locator('.waiting-note', { hasText: what }).getByRole('button', { name: 'No enviar' }).click()
  await cancelSending('Peso 81,5 kg')
  await page.getByText('Lo tienes en «Registrar medidas»').waitFor()
  await cancelSending('Peso 82 kg')
  await open()
  await expect.poll(() => weight.inputValue()).toBe('82')
  await page.getByRole('button', { name: 'Empezar de nuevo' }).click()
  await answer(page, 'Descartar')
  await page.getByRole('button', { name: 'Recuperar' }).click()
  await expect.poll(() => weight.inputValue()).toBe('81,5')
  await page.context().setOffline(false)

  await page.goto(system.address('/fotos/nuevas'))
  const chosen = page.locator('.file-upload img')
  await page
    .locator('.file-upload input[type=file]:not([capture])')
    .first()
    .setInputFiles('public/img/wallPaper1.jpg')
  await chosen.waitFor()
  await page.goto(system.address('/fotos'))
  await page.getByRole('button', { name: 'Añadir fotos' }).first().click()
  await chosen.waitFor()
  await page.context().setOffline(true)
  await save()
  await page.waitForURL('**/fotos')
  await page.getByRole('button', { name: 'No enviar' }).click()
  await page.context().setOffline(false)
  await page.goto(system.address('/fotos/nuevas'))
  await chosen.waitFor()
  await save()
  await page.getByRole('img', { name: 'De frente' }).first().waitFor()
})

it('a client opens a task from the home page, saves measures offline, and the page with all measures opens', async () => {
  const { _id, day: _day, ...planned } = db.CalEvents.findOne({ clientId: CLIENT, type: 'bodyStats' })!
  const date = new Date(new Date().setHours(12, 0, 0, 0))
  transaction(() => db.CalEvents.insert({ ...planned, date, completed: false }))
  const page = await system.visit('/inicio', { as: 'client', phone: true })
  await page.getByRole('button', { name: 'Medidas corporales' }).first().click()
  await page.getByLabel('Peso (kg)').fill('61')
  await page.waitForFunction(() =>
    performance.getEntriesByType('resource').some(({ name }) => /\/metrics-[^/]+\.js$/.test(name)),
  )
  await page.context().setOffline(true)
  await page.locator('#saveResult').click()
  await page.waitForURL('**/metricas')
})
