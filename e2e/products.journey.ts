import { expect, it } from 'vitest'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const system = startSystem()

it('a trainer creates a plan with a higher first payment, automations and a voucher', async () => {
  const page = await system.visit('/pagos/planes', { as: 'professional' })
  await page.getByPlaceholder('Buscar un plan').fill('nutricion')
  await page.getByRole('button', { name: 'Nuevo plan' }).click()
  const editor = page.getByRole('dialog', { name: 'Nuevo plan' })
  await editor.getByLabel('Nombre').fill('Otoño <activo>')
  await editor.getByLabel('Precio (€)').fill('49,90')
  await editor.getByLabel('El primer pago es más alto').check()
  await editor.getByLabel('Importe del primer pago').fill('30')
  await editor.getByLabel('Empieza con una prueba gratis').check()
  await editor.getByLabel('Días de prueba').fill('95')
  await editor.getByRole('button', { name: 'Crear' }).click()
  await editor.getByText('Tiene que ser más alto que el precio normal.').waitFor()
  await editor.getByText('Has escrito 95. El máximo es 90.').waitFor()
  await editor.getByLabel('Importe del primer pago').fill('69,90')
  await editor.getByLabel('Empieza con una prueba gratis').uncheck()

  await editor.getByRole('button', { name: 'Elegir automatizaciones' }).click()
  const automations = page.getByRole('dialog', { name: 'Automatizaciones' })
  await automations.getByLabel('Limitar los mensajes del chat').check()
  await automations.getByLabel('Mensajes al mes').fill('20')
  await automations.getByRole('button', { name: 'Guardar' }).click()
  await automations.waitFor({ state: 'hidden' })
  await editor.getByText('20', { exact: true }).waitFor()

  await editor.getByRole('button', { name: 'Incluir un bono de sesiones' }).click()
  const voucher = page.getByRole('dialog', { name: /bono/i })
  await voucher.getByLabel('Número de sesiones').fill('4')
  await voucher.getByLabel(/caduc/i).first().uncheck()
  await voucher.getByRole('button', { name: 'Incluir' }).click()
  await voucher.waitFor({ state: 'hidden' })
  expect(await editor.getByLabel('Nombre').inputValue()).toBe('Otoño <activo>')

  await system.refuse('addSubscriptionPlan', 'La plataforma de pagos no responde.')
  const sell = async () => {
    await editor.getByRole('button', { name: 'Crear' }).click()
    await page.getByText('69,90 € en el primer pago y después 49,90 € cada mes').last().waitFor()
    await answer(page, 'Crear el plan')
  }
  await sell()
  await page.getByText('La plataforma de pagos no responde.').waitFor()
  await sell()
  await editor.waitFor({ state: 'hidden' })
  await page.getByRole('row').nth(1).getByText('Otoño <activo>').waitFor()
  expect(db.SubscriptionPlans.findOne({ name: 'Otoño <activo>' })).toMatchObject({
    price: 49.9,
    firstMonthExtra: 69.9,
    trialPeriod: false,
    automations: [{ type: 'limitChat' }, { type: 'sessionsBonus', sessions: '4', generatedBy: 'SUBPLAN' }],
  })

  // The form for the next plan is empty.
  await page.getByRole('button', { name: 'Nuevo plan' }).click()
  await editor.getByRole('button', { name: 'Incluir un bono de sesiones' }).waitFor()
  expect(await editor.getByLabel('Precio (€)').inputValue()).toBe('')
})

it('a trainer returns from the automations of a product, first offline, then with an invalid number', async () => {
  transaction(() =>
    db.Addons.change('sampleAddon1', addon => {
      addon.automations = [{ id: 'tag', type: 'clientTags', tags: ['fuerza'] }]
    }),
  )
  const page = await system.visit('/pagos/productos', { as: 'professional', phone: true })
  await page.getByRole('listitem').filter({ hasText: 'Análisis de la pisada' }).getByRole('button').click()
  await page.getByRole('menuitem', { name: 'Editar' }).click()
  const editor = page.getByRole('dialog', { name: 'Editar producto: Análisis de la pisada' })
  await editor.getByText('fuerza').waitFor()
  const automations = page.getByRole('dialog', { name: 'Automatizaciones' })
  const goBack = () => automations.getByRole('button', { name: 'Volver' }).click()
  await page.context().setOffline(true)
  await editor.getByRole('button', { name: 'Elegir automatizaciones' }).click()
  await goBack()
  await automations.waitFor({ state: 'hidden' })
  expect(await editor.getByText('fuerza').count()).toBe(1)

  await page.context().setOffline(false)
  await editor.getByRole('button', { name: 'Elegir automatizaciones' }).click()
  await automations.getByLabel('Archivar al cliente').check()
  await automations.getByLabel('Días').fill('abc')
  await goBack()
  await page.getByText('Hemos dejado fuera lo que estaba incompleto').waitFor()
  await answer(page, 'Aceptar')
  await automations.waitFor({ state: 'hidden' })
  expect(await editor.getByText('fuerza').count()).toBe(1)
})

it('a trainer edits a product, copies its link and deletes it', async () => {
  const page = await system.visit('/pagos/productos', { as: 'professional', phone: true })
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const card = page.getByRole('listitem').filter({ hasText: 'Bono de 10 sesiones' })
  const choose = async (entry: string) => {
    await card.getByRole('button').click()
    await page.getByRole('menuitem', { name: entry }).click()
  }
  await choose('Editar')
  const editor = page.getByRole('dialog', { name: 'Editar producto: Bono de 10 sesiones' })
  expect(await editor.getByLabel('Precio (€)').isDisabled()).toBe(true)
  await editor.getByLabel('Descripción').fill('Válido durante medio año')
  await editor.getByRole('button', { name: 'Guardar' }).click()
  await card.getByText('Válido durante medio año').waitFor()
  await choose('Copiar el enlace de compra')
  await page.getByText('Enlace de compra copiado').waitFor()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(
    /\/checkout-form\/\w+\?addon=sampleAddon4$/,
  )
  await choose('Eliminar')
  await answer(page, 'Eliminar')
  await card.waitFor({ state: 'hidden' })
})

it('a trainer in another time zone creates a coupon, sees the chosen last day, and deletes it', async () => {
  const page = await system.visit('/pagos/cupones', { as: 'professional', timeZone: 'Pacific/Auckland' })
  await page.getByRole('button', { name: 'Nuevo cupón' }).click()
  const editor = page.getByRole('dialog', { name: 'Nuevo cupón' })
  await editor.getByLabel('Código').fill('bienvenida')
  await editor.getByLabel('Importe fijo').check()
  await editor.getByLabel('Importe fijo (€)').fill('19,99')
  await editor.getByLabel('Último día para usarlo').fill('10/03/2099')
  await editor.getByRole('button', { name: 'Crear' }).click()
  await editor.getByText('Ya tienes un cupón con este código.').waitFor()
  await editor.getByLabel('Código').fill('verano 99')
  await editor.getByRole('button', { name: 'Crear' }).click()
  const first = page.getByRole('row').nth(1)
  await first.getByText('VERANO 99').waitFor()
  await first.getByText('19,99 € en el primer pago').waitFor()
  await first.getByText('10/03/2099').waitFor()
  await first.getByRole('button', { name: /Eliminar/ }).click()
  await answer(page, 'Eliminar')
  await page.getByRole('cell', { name: 'VERANO 99', exact: true }).waitFor({ state: 'hidden' })
})
