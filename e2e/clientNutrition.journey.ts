import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { CLIENT } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import type { Language } from '../src/both/contract/core'
import { answer } from './questions'
import { delayCalls } from './slowConnection'
import { startSystem } from './system'

const { visit, refuse, mails } = startSystem()

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()
const plans = () => db.Clients.findOne(CLIENT)!.nutrition!.plan!
const card = (page: Page, name: string) => page.locator('li.floating-card').filter({ hasText: name })

it('a trainer creates a client’s plan from a template, and hides and removes several plans at once', async () => {
  const page = await visit(`/clientes/${CLIENT}/nutricion`, { as: 'professional' })
  await page.getByRole('link', { name: 'Asignar un plan' }).click()
  const row = page.getByRole('row').filter({ hasText: 'Menú equilibrado' })
  await row.getByRole('button', { name: 'Usar como base' }).click()
  await page.getByRole('dialog').getByLabel('Nombre').first().fill('Menú de viaje')
  await press(page, 'Guardar')
  const newPlanCard = card(page, 'Menú de viaje')
  await newPlanCard.getByText('Cena').first().waitFor()
  expect(plans().at(-1)!.name).toBe('Menú de viaje')
  // The new plan is the last one, below the visible part, so the page has to scroll to it.
  await expect.poll(async () => (await newPlanCard.boundingBox())!.y).toBeLessThan(100)

  await page.getByLabel('Seleccionar todos').check()
  await refuse('updateNutPlanVisibility', 'Ahora no')
  await press(page, 'Ocultar al cliente')
  await page.getByText(`No ha funcionado con «${plans()[0]!.name}». Ahora no`).waitFor()
  expect(plans().map(({ userVisibility }) => userVisibility)).toEqual([undefined, false, false, false])
  await press(page, 'Ocultar al cliente')
  await expect.poll(() => plans()[0]!.userVisibility).toBe(false)

  await expect.poll(() => page.getByLabel('Seleccionar todos').isChecked()).toBe(false)
  const seen = newPlanCard.getByLabel('El cliente lo ve')
  await refuse('updateNutPlanVisibility', 'Ahora no se puede')
  await seen.click()
  await page.getByText('Ahora no se puede').waitFor()
  expect(await seen.isChecked()).toBe(false)
  await seen.click()
  await expect.poll(() => plans().at(-1)!.userVisibility).toBe(true)
  const [other] = plans().slice(-2)
  for (const name of [other!.name, 'Menú de viaje']) await page.getByLabel(`Elegir ${name}`).last().check()
  await press(page, 'Quitar')
  await refuse('removeNutritionPlanToClient', 'Ahora no')
  await answer(page, 'Quitar')
  await page.getByText(`No ha funcionado con «${other!.name}». Ahora no`).waitFor()
  // The first attempt has removed one of the two plans. The second attempt removes the other plan.
  await answer(page, 'Quitar')
  await page.getByText('El cliente ya no lo tiene.').waitFor()
  expect(plans()).toHaveLength(2)
})

it('a trainer prints a client’s plan with or without its nutritional values', async () => {
  const page = await visit(`/clientes/${CLIENT}/nutricion`, { as: 'professional' })
  await page.evaluate(() => (window.print = () => undefined))
  const { name } = plans()[0]!
  await card(page, name).getByRole('button', { name }).click()
  const paper = page.locator('.printing #printnutritionplan')
  const print = async (answer: string) => {
    await card(page, name).getByRole('button', { name: 'Más acciones' }).click()
    await page.getByRole('menuitem', { name: 'Imprimir' }).click()
    await press(page, answer)
    await paper.waitFor({ state: 'attached' })
    const text = await paper.innerText()
    await page.mouse.click(5, 5)
    await paper.waitFor({ state: 'detached' })
    return text
  }
  expect(await print('Con todo')).toMatch(/\(kcal\)[^]*Total/)
  expect(await print('Solo cantidades')).not.toContain('kcal')
})

it('a trainer mails a plan, and a meal that only consists of a recipe shows the name of the recipe', async () => {
  const page = await visit(`/clientes/${CLIENT}/nutricion/nueva`, { as: 'professional' })
  await press(page, 'Escribir uno nuevo')
  await page.locator('#nameNutritionPlan').fill('Cena ligera')
  await press(page, 'Añadir receta')
  await page.getByText('Elige una receta').click()
  await page.keyboard.type('hummus')
  await page.getByRole('option', { name: 'Hummus casero' }).click()
  await press(page, 'Guardar')
  await card(page, 'Cena ligera').waitFor()
  await delayCalls(page, 'mealsOfClient')
  await page.reload()
  await card(page, 'Cena ligera').getByRole('button', { name: 'Más acciones' }).click()
  await page.getByRole('menuitem', { name: 'Enviar por correo' }).click()
  await answer(page, 'Enviar')
  await page.getByText('va de camino al correo').waitFor()
  const [mail] = await mails()
  expect(mail).toMatchObject({ subject: 'Cena ligera', text: expect.stringContaining('Hummus casero') })
  expect(mail!.text).not.toContain('Sin alimentos')
})

it('a trainer mails a shopping list, which is in the client’s language', async () => {
  const { userId } = db.Clients.findOne(CLIENT)!
  const setLanguage = (language: Language) =>
    transaction(() => {
      db.Users.change(userId!, user => (user.profile = { language }))
      db.Clients.change(CLIENT, client => (client.settings = { language }))
    })
  setLanguage('en')
  const page = await visit(`/clientes/${CLIENT}/nutricion`, { as: 'professional' })
  await press(page, 'Lista de la compra')
  await page.locator('#printMarketListForm input').first().fill('2')
  await press(page, 'Enviar')
  await answer(page, 'Enviar')
  await page.getByText('La lista va de camino').waitFor()
  setLanguage('es')
  const [mail] = await mails()
  expect(mail).toMatchObject({ from: expect.stringMatching(/\w/), subject: 'Shopping list' })
  expect(mail!.text).toContain('2 days')
  expect(await page.getByText('Shopping list').count()).toBe(0)
})

it('a trainer schedules a plan on two weekdays until a date, and removes the series again', async () => {
  const page = await visit(`/clientes/${CLIENT}/nutricion`, { as: 'professional' })
  const { _id, name } = plans()[1]!
  const planned = () =>
    db.CalEventsNutrition.find({
      clientId: CLIENT,
      nutritionPlanId: _id,
      removed: false,
      day: { $gte: '2035' },
    })
  await card(page, name).getByRole('button', { name }).click()
  await press(page, 'Poner en el calendario')
  await page.getByLabel('Desde qué día').fill('01/01/2035')
  await page.keyboard.press('Tab')
  await page.getByRole('radio', { name: 'Sí' }).check()
  await press(page, 'Mié')
  await page.getByRole('radio', { name: /fecha|día/ }).check()
  const last = page.getByLabel(/[Úú]ltimo día/)
  await last.fill('01/01/2035')
  await page.keyboard.press('Tab')
  await press(page, 'Planificar')
  expect(planned()).toEqual([])
  await last.fill('15/01/2035')
  await page.keyboard.press('Tab')
  await press(page, 'Planificar')
  await press(page, 'Ver el calendario')
  await page.getByText('Enero 2035').waitFor()
  await page.goBack()
  expect(planned().map(({ day }) => day)).toEqual(
    [1, 3, 8, 10, 15].map(day => `2035-01-${String(day).padStart(2, '0')}`),
  )
  expect(planned()[0]!.daysRepeat).toBe('L,X hasta 15/01/2035')
  await card(page, name).getByRole('button', { name }).click()
  await press(page, 'Poner en el calendario')
  await page.getByLabel('Desde qué día').fill('03/01/2035')
  await press(page, 'Planificar')
  await page.getByText('quedaría dos veces en el calendario: 03/01/2035').waitFor()
  await answer(page, 'Volver')
  await press(page, 'Cancelar')
  await press(page, 'Descartar')
  expect(planned()).toHaveLength(5)
  await page.getByRole('button', { name: /^Quitar del calendario: Lunes, miércoles: 01\/01\/2035/ }).click()
  await answer(page, 'Quitar')
  await expect.poll(planned).toEqual([])
})
