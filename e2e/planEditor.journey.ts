import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { CLIENT } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { showComponents } from './components'
import { answer } from './questions'
import { startSystem } from './system'

const { visit, refuse } = startSystem()

/** Opens the component showcase with the buttons that open the plan editor. */
const openShowcase = async (as: 'professional' | 'collaborator' = 'professional') => {
  const page = await visit('/design-system', { as })
  page.on('dialog', dialog => void dialog.accept())
  const show = () => showComponents(page, 'PlanEditor')
  await show()
  return { page, show }
}
const pressIn = (page: Page) => (name: string) =>
  page.getByRole('button', { name, exact: true }).last().click()
const energy = (page: Page) => page.locator('.balance .energy strong').textContent()
const plansOfClient = () => db.Clients.findOne(CLIENT)!.nutrition!.plan!
const stored = (name: string) => db.NutritionPlans.findOne({ name })

it('a trainer writes a plan by searching foods, continues it after a reload, and saves it', async () => {
  const { page, show } = await openShowcase()
  const press = pressIn(page)
  await press('New plan')
  await press('Añadir alimentos')
  const search = page.getByPlaceholder('Buscar un alimento')
  for (const food of ['plátano', 'arroz blanco cocido', 'plátano']) {
    // Presses Enter without waiting for the search results.
    await search.fill(food)
    await search.press('Enter')
  }
  await press('Listo')
  await expect.poll(() => page.getByLabel(/^Cantidad: /).count()).toBe(3)
  const bananas = page.getByLabel('Cantidad: Plátano')
  expect(await energy(page)).toBe('308')
  await bananas.first().fill('150')
  await expect.poll(() => energy(page)).toBe('353')
  await page.getByLabel('Medida: Plátano').nth(1).selectOption('Unidades')
  await bananas.nth(1).fill('1')
  await expect.poll(() => energy(page)).toBe('370')

  // Drafts are saved after a pause in typing.
  await page.locator('#nameNutritionPlan').fill('Semana de carga')
  await page.waitForTimeout(600)
  await page.reload()
  await show()
  await press('Unfinished of the library')
  await page.getByText('¿Quieres seguir con «Semana de carga»?').waitFor()
  await press('Continuar')
  await expect.poll(() => energy(page)).toBe('370')

  await press('Ofrecer otra opción')
  // The option stays on the screen while a quantity is invalid. Otherwise, the old quantity would be saved.
  await bananas.first().fill('150g')
  await press('Añadir opción')
  await press('Opción 2')
  await page.getByText('Escribe solo un número').waitFor()
  await bananas.first().fill('150')
  await press('Opción 2')
  await expect.poll(() => energy(page)).toBe('0')
  await press('Opción 1')
  await press('Añadir receta')
  await refuse('addNutritionPlan', 'Ahora no puede ser')
  await press('Crear')
  await page.getByText('Ahora no puede ser').waitFor()
  await press('Crear')
  await page.getByText('El plan ya está en tu biblioteca.').waitFor()
  const { meals, valuesPlan } = stored('Semana de carga')!
  expect(valuesPlan!.currentEnergy).toBe('370.30')
  expect(meals![0]!.option.map(({ foodInTheMeal, recipes }) => [foodInTheMeal.length, recipes])).toEqual([
    [3, []],
    [0, []],
  ])
})

it('a trainer changes a plan of the library, reloads the page, and continues in the same meal', async () => {
  const { page, show } = await openShowcase()
  const press = pressIn(page)
  await press('Plan of the library')
  const quantity = page.getByLabel('Cantidad: Copos de avena').first()
  await quantity.fill('60')
  await page.waitForTimeout(600)
  await page.reload()
  await show()
  await press('Unfinished of the library')
  await press('Continuar')
  await expect.poll(() => quantity.inputValue()).toBe('60')
  const before = Number(await energy(page))
  await quantity.fill('160')
  await expect.poll(() => energy(page)).toBe(String(before + 372))

  await press('Objetivos')
  await press('Por gramos')
  const protein = page.getByLabel('Proteínas (g)').last()
  await protein.fill('130g')
  await press('Por porcentaje')
  await page.getByText('Escribe solo un número').waitFor()
  await protein.fill('130')
  await press('Guardar')
  await expect.poll(() => page.locator('#targetProtein').inputValue()).toBe('130')
})

it('a trainer selects another option and saves, and the plan stores the option and its totals', async () => {
  const { page } = await openShowcase()
  const press = pressIn(page)
  const plan = () => stored('Mediterránea, 1.800 kcal')!
  const before = plan().valuesPlan!.currentEnergy
  await press('Plan of the library')
  await page.getByRole('dialog').getByRole('button', { name: 'Opción 2' }).first().click()
  await press('Guardar')
  await page.locator('#nameNutritionPlan').waitFor({ state: 'detached' })
  expect(plan().meals!.map(({ selectedOption }) => selectedOption)).toContain(1)
  expect(plan().valuesPlan!.currentEnergy).not.toBe(before)
})

it('a trainer closes an unchanged plan without a question, and saves plans deleted meanwhile as new', async () => {
  const { page, show } = await openShowcase()
  const press = pressIn(page)
  await press('Plan of the library')
  await page.getByRole('dialog').getByRole('button', { name: 'Opción 2' }).first().click()
  await press('Cancelar')
  await page.locator('#nameNutritionPlan').waitFor({ state: 'detached' })

  await press('Plan of the library')
  await page.locator('#nameNutritionPlan').fill('Lo que queda')
  transaction(() => db.NutritionPlans.change('sampleNutrition', plan => (plan.removed = true)))
  await press('Guardar')
  await answer(page, 'Guardar como nuevo')
  await page.getByText('El plan ya está en tu biblioteca.').waitFor()
  expect(stored('Lo que queda')!._id).not.toBe('sampleNutrition')
  transaction(() => db.NutritionPlans.change('sampleNutrition', plan => (plan.removed = false)))

  await press('A client’s own plan')
  await page.locator('#nameNutritionPlan').fill('Lo que comía')
  await page.waitForTimeout(600)
  const before = plansOfClient()
  const setPlans = (plans: typeof before) =>
    transaction(() => db.Clients.change(CLIENT, ({ nutrition }) => void (nutrition!.plan = [...plans])))
  setPlans(before.slice(1))
  await page.reload()
  await show()
  await press('Unfinished for a client')
  await press('Continuar')
  await press('Guardar')
  await answer(page, 'Guardar como nuevo')
  await expect.poll(() => plansOfClient().at(-1)!.name).toBe('Lo que comía')
  expect(plansOfClient().map(({ _id }) => _id)).not.toContain(before[0]!._id)
  setPlans(before)
})

it.each(['professional', 'collaborator'] as const)(
  'a %s creates a food while writing a plan, and the plan contains it at once',
  async as => {
    const { page } = await openShowcase(as)
    const press = pressIn(page)
    await press('New plan')
    await press('Añadir alimentos')
    await page.getByPlaceholder('Buscar un alimento').fill('Tortitas de la abuela')
    await press('Nuevo alimento')
    const values = { 'Energía (kcal)': '210', 'Hidratos (g)': '30', 'Proteínas (g)': '8', 'Grasas (g)': '6' }
    for (const [label, value] of Object.entries(values))
      await page.getByRole('textbox', { name: label, exact: true }).fill(value)
    await press('Crear')
    await page.getByLabel('Cantidad: Tortitas de la abuela').waitFor({ state: 'attached' })
    await expect.poll(() => energy(page)).toBe('210')
    await page.getByPlaceholder('Buscar un alimento').fill('plátano')
    await page.locator('.foodList').getByText('Tortitas de la abuela').first().waitFor({ state: 'hidden' })
  },
)

it('a trainer edits a client’s copy of a plan, and the plan in the library stays the same', async () => {
  const { page } = await openShowcase()
  const press = pressIn(page)
  const { name: libraryName } = db.NutritionPlans.findOne('sampleNutrition')!
  await press('A client’s own plan')
  await page.locator('#nameNutritionPlan').fill('Para la maratón')
  await page.waitForTimeout(600)
  await press('Cancelar')
  await press('Descartar')
  await press('Plan of the library')
  await expect.poll(() => page.locator('#nameNutritionPlan').inputValue()).toBe(libraryName)
  await press('Cancelar')
  await press('A client’s own plan')
  await page.locator('#nameNutritionPlan').fill('Para la maratón')
  await press('Guardar')
  await page.getByText('El plan del cliente está al día.').waitFor()
  expect(plansOfClient()[0]).toMatchObject({ _id: 'sampleNutrition', name: 'Para la maratón' })
  expect(db.NutritionPlans.findOne('sampleNutrition')!.name).toBe(libraryName)

  const before = plansOfClient().length
  await press('From a template for a client')
  await press('Guardar')
  await page.getByText('El cliente ya tiene su plan.').waitFor()
  expect(plansOfClient()).toHaveLength(before + 1)
  expect(plansOfClient().at(-1)).toMatchObject({ libraryPlanId: 'sampleNutrition', name: libraryName })
})

it('the owner corrects and approves a plan that a team member has submitted', async () => {
  const { page } = await openShowcase()
  const press = pressIn(page)
  await press('Plan that waits')
  await page.locator('#nameNutritionPlan').fill('Vegetariana')
  await press('Aprobar')
  await answer(page, 'Aprobar')
  await page.getByText('Ya está en la biblioteca.').waitFor()
  expect(stored('Vegetariana')).toMatchObject({ _id: 'sampleWaitingNutrition' })
})
