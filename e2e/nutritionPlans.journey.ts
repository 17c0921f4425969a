import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { datesIn } from '@/both/dateForms'
import { CLIENT } from '../server/demo/core'
import { db } from '../server/store/store'
import { delayCalls } from './slowConnection'
import { startSystem } from './system'

const { visit, refuse } = startSystem()

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()
const row = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name })
const choose = async (page: Page, name: string, action: string) => {
  await row(page, name).getByRole('button', { name: 'Acciones' }).click()
  await page.getByRole('menuitem', { name: action }).click()
}
const NAME = 'Mediterránea, 1.800 kcal'
/** A plan that the platform shares with all trainers. */
const SHARED = 'Menú equilibrado de referencia'

it('a trainer reads the options and recipes of a plan, prints the selected options, and copies the plan', async () => {
  const page = await visit('/biblioteca/nutricion', { as: 'professional' })
  await page.addInitScript(() => (window.print = () => undefined))
  await page.reload()
  await row(page, NAME).click()
  const dialog = page.getByRole('dialog', { name: NAME })
  const breakfast = dialog.getByRole('listitem').filter({ hasText: 'Desayuno' }).first()
  await breakfast.getByText('Copos de avena').waitFor()
  await breakfast.getByRole('button', { name: 'Opción 2' }).click()
  await breakfast.getByText('Huevo de gallina').waitFor()
  await dialog.getByRole('button', { name: 'Salmón al horno con verduras' }).click()
  await dialog.getByText('cena', { exact: true }).waitFor()
  await press(page, 'Volver')
  await breakfast.getByText('Huevo de gallina').waitFor()

  await dialog.getByRole('button', { name: 'Más acciones' }).click()
  await page.getByRole('menuitem', { name: 'Imprimir' }).click()
  const paper = page.locator('.printing #printnutritionplan')
  await paper.getByText('Huevo de gallina').waitFor({ state: 'attached' })
  expect(await paper.innerText()).toContain('Merluza: 180 g')
  await page.mouse.click(5, 5)
  await paper.waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')

  await choose(page, NAME, 'Duplicar')
  await page.getByText('Copia creada').waitFor()
  await expect.poll(() => page.getByLabel('Nombre').first().inputValue()).toBe(`${NAME} - copia`)
  await page.keyboard.press('Escape')
  await choose(page, `Diego Navarro`, 'Ver')
  await page.getByRole('dialog', { name: /^Volumen limpio/ }).waitFor()
  await page.keyboard.press('Escape')
})

it('a trainer groups selected plans and deletes one, and is told that the group lacks it', async () => {
  const page = await visit('/biblioteca/nutricion', { as: 'professional' })
  const copy = `${NAME} - copia`
  const names = [SHARED, copy]
  await page.clock.install()
  await delayCalls(page, 'allNutritionPlans')
  await page.reload()
  for (const name of names) await page.getByLabel(`Seleccionar ${name}`, { exact: true }).press('Space')
  // Some time after the search, the page no longer has the first plan, so the dialog has to load it again.
  await page.getByPlaceholder('Buscar un plan').fill(copy)
  await row(page, SHARED).waitFor({ state: 'detached' })
  await page.clock.fastForward(10_000)
  await press(page, 'Nuevo grupo')
  const dialog = page.getByRole('dialog')
  await dialog
    .getByLabel(/^Nombre/)
    .first()
    .fill('Para empezar')
  await dialog.getByLabel(/^Descripción/).fill('Las dos primeras semanas')
  await press(page, 'Crear')
  await dialog.waitFor({ state: 'detached' })
  const { planes } = db.GroupsPlanNutri.findOne({ name: 'Para empezar' })!
  expect(planes.map(({ name }) => name)).toEqual(names)
  expect(await page.getByRole('checkbox', { checked: true }).count()).toBe(0)

  await choose(page, copy, 'Eliminar')
  await page.getByText('que se darán sin él: «Para empezar»').waitFor()
  await press(page, 'Eliminar')
  await row(page, copy).waitFor({ state: 'detached' })
  await page.goto(new URL(`/clientes/${CLIENT}/nutricion`, page.url()).href)
  await page.getByRole('link', { name: 'Asignar un plan' }).click()
  await press(page, 'Asignar un grupo de planes')
  await dialog.getByLabel('Para empezar').check()
  await press(page, 'Asignar')
  await page.getByText('1 de 2').waitFor()
})

it('a trainer assigns a plan to a client for four Mondays, finds it on the calendar, and removes it again', async () => {
  const page = await visit('/biblioteca/nutricion', { as: 'professional' })
  await row(page, SHARED).getByRole('button', { name: 'Asignar a clientes' }).click()
  const monday = new Date()
  monday.setDate(monday.getDate() + ((8 - monday.getDay()) % 7 || 7))
  await page.getByLabel('¿Cuándo lo sigue?').fill(datesIn('es').shortDay(monday))
  await page.keyboard.press('Tab')
  await page.getByRole('radio', { name: 'Sí' }).check()
  await page.getByLabel('Número de semanas').fill('4')
  await page.getByLabel('Alba Serrano').check()
  await press(page, 'Asignar')
  await refuse('assignMassiveEvents', 'Ahora no')
  const question = page.getByRole('alertdialog')
  await question.getByRole('button', { name: 'Asignar' }).click()
  await page.getByText('Ahora no').waitFor()
  await press(page, 'Asignar')
  await question.getByRole('button', { name: 'Asignar' }).click()
  await page.getByText('¡Hecho!').waitFor()

  const alba = db.Clients.findOne({ 'personalData.name': 'Alba', 'personalData.surname': 'Serrano' })!
  const planned = db.CalEventsNutrition.find({ clientId: alba._id, removed: false })
  expect(planned).toHaveLength(4)
  await page.goto(new URL(`/clientes/${alba._id}/planificacion`, page.url()).href)
  if (monday.getMonth() !== new Date().getMonth())
    await page
      .getByRole('button', { name: /^Siguientes?$/ })
      .first()
      .click()
  await page.locator('.client-entry', { hasText: 'Nutrición' }).first().click()
  await press(page, SHARED)
  await page.getByRole('dialog', { name: SHARED }).getByText('Requesón').first().waitFor()

  await page.goto(new URL('/biblioteca/nutricion', page.url()).href)
  await choose(page, SHARED, 'Quitar a clientes')
  await page.getByLabel('Alba Serrano').check()
  await press(page, 'Quitar')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Quitar' }).click()
  await expect.poll(() => db.CalEventsNutrition.find({ clientId: alba._id, removed: false })).toEqual([])
})
