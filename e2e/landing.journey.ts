import { expect, it } from 'vitest'
import { db, transaction } from '../server/store/store'
import { startSystem } from './system'

const system = startSystem()

const PICTURE = {
  name: 'antes-y-despues.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPj/HwADAgH/eL9GtQAAAABJRU5ErkJggg==',
    'base64',
  ),
}

it('a trainer edits the public page, and a visitor sees the changes at once and chooses a plan', async () => {
  const visitor = await system.visit('/demo/landing?utm_source=feria', { phone: true })
  await visitor.getByRole('heading', { name: 'Entrena con un plan' }).waitFor()
  const pictures = visitor.locator('#transformationsSection img')
  await expect.poll(() => pictures.count()).toBe(6)

  const trainer = await system.visit('/', { as: 'professional' })
  await trainer.getByRole('button', { name: 'Menú de Laura' }).click()
  await trainer.getByText('Mi web').click()
  const press = (name: string) => trainer.getByRole('button', { name, exact: true }).click()
  await press('Personalizar')
  await trainer.getByLabel('Título', { exact: true }).fill('Corre sin dolor')
  await trainer.locator('.photo-slots input[type=file]').nth(-2).setInputFiles(PICTURE)

  const online = trainer.getByRole('article', { name: 'Online' })
  await online.getByRole('button', { name: 'Eliminar' }).click()
  await press('Volver a poner «Online»')
  await online.getByRole('button', { name: 'Editar' }).click()
  await trainer.getByLabel('Nombre de la columna').fill('Online, con chat')
  await trainer.getByLabel('Plan o producto').selectOption({ label: 'Runners -- 39,90 € cada mes' })
  await press('Hecho')
  const another = trainer.getByLabel('Plan o producto')
  await another.selectOption({ label: 'Runners -- 39,90 € cada mes' })
  await press('Guardar')
  await trainer.getByText('La columna nueva todavía no está en la tabla').waitFor()
  await another.selectOption({ index: 0 })
  const line = trainer.getByRole('textbox', { name: 'Línea 1' })
  await line.fill('Un plan a medida')
  await press('Guardar')
  await trainer.getByText('La columna nueva todavía no está en la tabla').waitFor()
  await line.fill(' ')
  await system.refuse('updateLandingPage', 'Ahora no')
  await press('Guardar')
  await trainer.getByText('Ahora no').waitFor()
  expect(await trainer.getByLabel('Título', { exact: true }).inputValue()).toBe('Corre sin dolor')
  await press('Guardar')
  await trainer.getByText('Tu página ya está actualizada.').waitFor()

  await visitor.getByRole('heading', { name: 'Corre sin dolor' }).waitFor()
  await expect.poll(() => pictures.count()).toBe(7)
  expect(await visitor.getByRole('article', { name: 'Online', exact: true }).count()).toBe(0)
  const column = visitor.getByRole('article', { name: 'Online, con chat' })
  expect(await column.innerText()).toMatch(/39,90\s€[^]*Cada mes[^]*Tu programa en la app/)
  await column.getByRole('link', { name: '¡Lo quiero!' }).click()
  await visitor.waitForURL('**/checkout-form/demo?product=samplePlan5&utm_source=feria')
})

it('a visitor reads the public page and signs up in English, and plans taken off sale disappear', async () => {
  const page = await system.visit('/demo/landing?lang=en', { phone: true })
  const plans = page.getByRole('link', { name: 'I want' })
  await plans.first().waitFor()
  const count = await plans.count()
  transaction(() => db.SubscriptionPlans.change('samplePlan2', plan => (plan.removed = true)))
  await expect.poll(() => plans.count()).toBe(count - 1)
  await plans.first().click()
  await page.getByRole('heading', { name: 'Let’s go' }).waitFor()
})

it('a trainer reads that visitors no longer see a product whose voucher has ended, and replaces it', async () => {
  const ended = {
    type: 'sessionsBonus',
    name: 'Verano',
    sessions: '4',
    expirationDate: '2026-08-31',
  } as const
  transaction(() => db.Addons.change('sampleAddon1', addon => (addon.automations = [ended])))
  const page = await system.visit('/mi-web', { as: 'professional' })
  await page.getByRole('button', { name: 'Personalizar' }).click()
  const column = page.getByRole('article', { name: 'Análisis de la pisada' })
  await column.getByText('Ya no está a la venta').waitFor()
  await column.getByRole('button', { name: 'Editar' }).click()
  const product = page.locator('#pricingConfiguration').getByLabel('Plan o producto')
  await product.selectOption({ label: 'Runners -- 39,90 € cada mes' })
  expect(await page.locator('#pricingConfiguration').getByLabel('Nombre de la columna').inputValue()).toBe(
    'Runners',
  )
})

it('a trainer discards changes to the public page, and sees the stored text again', async () => {
  const page = await system.visit('/mi-web', { as: 'professional' })
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await press('Personalizar')
  const title = page.getByLabel('Título', { exact: true })
  const before = await title.inputValue()
  await title.fill('Otra cosa')
  await press('Cancelar')
  await press('Descartar')
  await press('Personalizar')
  expect(await title.inputValue()).toBe(before)
})

it('a trainer clears a new column that no longer fits into the price table, and saves the page', async () => {
  transaction(() =>
    db.Professionals.change('sampleProfessional', ({ landingInfo }) => {
      const { pricing } = landingInfo!
      landingInfo!.pricing = [...pricing!, ...pricing!].map((column, at) => ({ ...column, id: `full${at}` }))
    }),
  )
  const page = await system.visit('/mi-web', { as: 'professional' })
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await press('Personalizar')
  await press('Eliminar')
  const name = page.getByLabel('Nombre de la columna')
  await name.fill('Plan a medida')
  await page.getByRole('button', { name: 'Volver a poner' }).click()
  await press('Guardar')
  expect(await page.getByRole('button', { name: 'Añadir a la tabla' }).isDisabled()).toBe(true)
  await name.fill('')
  await press('Guardar')
  await page.getByText('Tu página ya está actualizada.').waitFor()
})

it('a visitor signs up from a page without prices, and sees the name of a business without a logo', async () => {
  const page = await system.visit('/ribera/landing', { phone: true })
  await page.getByRole('link', { name: 'Crear cuenta' }).click()
  await page.getByText('Crea tu cuenta para empezar.').waitFor()
  await page.getByText('Ribera Nutrición', { exact: true }).waitFor()
})
