import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { toEditablePlan } from '@/both/nutrition'
import { CLIENT } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const { visit, mails } = startSystem()

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last().click()
const back = (page: Page) => page.getByRole('button', { name: 'Volver' }).click()

it('a client reads the options of a meal, and receives the plan and a shopping list by mail', async () => {
  const page = await visit('/nutricion', { as: 'client', phone: true })
  expect(await page.getByText('Día de descanso').count(), 'a hidden plan is not listed').toBe(0)
  await press(page, 'Día de entrenamiento')
  const breakfast = page.getByRole('listitem').filter({ hasText: 'Desayuno' }).first()
  await breakfast.getByText('1 Puñado (60 g)').waitFor()
  await breakfast.getByRole('button', { name: 'Opción 3' }).click()
  await breakfast.getByText('1 Vaso (200 g)').waitFor()
  await breakfast.getByRole('button', { name: 'Gachas de avena con manzana' }).click()
  await page.getByText('Cuece la avena en la leche cinco minutos.').waitFor()
  await page.goBack()
  await breakfast.getByText('1 Vaso (200 g)').waitFor()
  // The trainer deletes option 2 while the client looks at option 3.
  transaction(() => {
    const { _id, meals } = db.ClientMeals.findOne({ clientId: CLIENT, planId: 'sampleNutrition' })!
    const [first, ...others] = toEditablePlan({ meals: [...meals] }).meals
    const option = first!.option.toSpliced(1, 1)
    db.ClientMeals.change(_id, plan => (plan.meals = [{ ...first!, option }, ...others]))
  })
  await breakfast.getByRole('button', { name: 'Opción 3' }).waitFor({ state: 'detached' })
  await breakfast.getByText('1 Vaso (200 g)').waitFor()

  await press(page, 'Recibirlo por correo')
  await answer(page, 'Enviar')
  await page.getByText('Tu plan va de camino a tu correo.').waitFor()
  const [plan] = await mails()
  expect(plan).toMatchObject({ to: 'client@example.com', subject: 'Día de entrenamiento' })
  expect(plan!.text).toMatch(/Desayuno[^]*Leche semidesnatada[^]*Cena/)
  expect(plan!.text).not.toContain('Nueces')

  await back(page)
  await press(page, 'Lista de la compra')
  await press(page, 'Enviar')
  await page.getByText('Pon los días de al menos un plan.').waitFor()
  await page.getByLabel('Día de entrenamiento').fill('3')
  await press(page, 'Enviar')
  await answer(page, 'Enviar')
  await page.getByText('La lista va de camino.').waitFor()
  const [list] = await mails()
  expect(list!.subject).toBe('Lista de la compra')
  expect(list!.text).toMatch(/Plan: Día de entrenamiento, 3 días[^]*Copos de avena - 150 gr/)
})

it('a client opens the plan for a certain day, and finds a recipe by its tag', async () => {
  const event = { clientId: CLIENT, nutritionPlanId: 'sampleNutrition', title: 'Día de entrenamiento' }
  transaction(() =>
    db.CalEventsNutrition.insert({
      ...event,
      _id: 'farAway',
      type: 'nutritionPlan',
      professionalId: 'somebody',
      completed: false,
      day: '2031-05-14',
      date: new Date('2031-05-14T10:00Z'),
    }),
  )
  const page = await visit('/nutricion', { as: 'client', timeZone: 'Pacific/Auckland' })
  await press(page, 'Qué toca cada día')
  await page.getByRole('textbox').fill('13/05/2031')
  await page.keyboard.press('Tab')
  await page.getByText('Este día no tiene ningún plan').waitFor()
  await page.getByRole('button', { name: /14 may/ }).click()
  await press(page, 'Día de entrenamiento')
  await page.getByRole('heading', { name: 'Cena' }).waitFor()
  await page.goBack()
  await page.getByRole('button', { name: /14 may/, pressed: true }).waitFor()

  await back(page)
  await press(page, 'Recetario')
  const recipes = page.locator('.picture-card')
  await page.getByRole('combobox').click()
  await page.getByRole('option', { name: 'pescado' }).click()
  await expect.poll(() => recipes.allInnerTexts()).not.toContainEqual(expect.stringContaining('Hummus'))
  expect(await recipes.count()).toBeGreaterThan(1)
  await recipes.filter({ hasText: 'Merluza en salsa verde' }).click()
  await page.getByText('Dora el ajo').waitFor()
})
