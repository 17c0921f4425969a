import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { answer } from './questions'
import { startSystem } from './system'

const { visit, refuse } = startSystem()

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()
const row = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name })
const onDay = (page: Page, day: number) =>
  page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: `Día ${day}`, exact: true }) })
const TRAINING = 'Mediterránea, 1.800 kcal'
const REST = 'Día de descanso, con más verdura y menos pan'

it('a trainer builds a program, continues its draft, and finds everything after a reload', async () => {
  const page = await visit('/biblioteca/programas', { as: 'professional' })
  await page.getByRole('link', { name: 'De nutrición' }).click()
  await press(page, 'Nuevo programa')
  await page.getByLabel('Nombre').fill('Preparación de verano')
  const addPlan = async (day: number, plan: string) => {
    await press(page, `Añadir al día ${day}`)
    await press(page, `Seleccionar ${plan}`)
    await onDay(page, day).getByRole('button', { name: plan }).first().waitFor()
  }
  await addPlan(1, TRAINING)
  await addPlan(2, REST)
  await press(page, 'Añadir semana')
  await addPlan(9, TRAINING)
  await press(page, 'Duplicar la semana 1')
  await onDay(page, 16).getByText(REST).waitFor()

  // The program was not saved. The list offers to continue with its draft.
  await press(page, 'Volver')
  await press(page, 'Continuar')
  await press(page, 'Crear')
  await page.getByText('Escribe una descripción.').waitFor()
  await page.getByLabel('Descripción').fill('Tres semanas')
  await refuse('addProgramNutriPrivate', 'Ahora no')
  await press(page, 'Crear')
  await page.getByText('Ahora no').waitFor()
  await press(page, 'Crear')
  await page.getByText('Programa creado con éxito').waitFor()

  await row(page, 'Preparación de verano').click()
  await page.getByRole('heading', { name: 'Semana 3' }).waitFor()
  await page.reload()
  await onDay(page, 9).getByRole('button', { name: TRAINING }).first().click()
  await page.getByRole('dialog', { name: TRAINING }).getByText('Copos de avena').first().waitFor()
  await page.keyboard.press('Escape')
  await press(page, 'Eliminar la semana 2')
  await answer(page, 'Eliminar')
  await onDay(page, 9).getByText(REST).waitFor()
  expect(await page.getByRole('heading', { name: /^Semana/ }).count()).toBe(2)
  await press(page, 'Guardar')
  await page.getByText('Programa actualizado con éxito').waitFor()
})

it('a team member reads a program that the platform shares, and edits a copy of it', async () => {
  const page = await visit('/biblioteca/programas-de-nutricion', { as: 'collaborator', phone: true })
  await page.getByText('Una semana equilibrada').click()
  await page.getByText('Para cambiarlo, haz antes una copia.').waitFor()
  expect(await page.getByRole('button', { name: /^(Guardar|Añadir|Quitar)/ }).count()).toBe(0)
  await press(page, 'Volver')
  await page
    .getByRole('listitem')
    .filter({ hasText: 'Una semana equilibrada' })
    .getByRole('button', { name: 'Acciones' })
    .click()
  await page.getByRole('menuitem', { name: 'Duplicar' }).click()
  await expect.poll(() => page.getByLabel('Nombre').inputValue()).toBe('Una semana equilibrada - copia')
})
