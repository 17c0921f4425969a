import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { CLIENT } from '../server/demo/core'
import { db } from '../server/store/store'
import { startSystem } from './system'

const { visit, refuse } = startSystem()

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()
const plans = () => db.Clients.findOne(CLIENT)!.nutrition!.plan!
const card = (page: Page, name: string) => page.locator('li.floating-card').filter({ hasText: name })

it('gives a client a plan from a template, which stands open, and hides and takes back several at once', async () => {
  const page = await visit(`/clientes/${CLIENT}/nutricion`, { as: 'professional' })
  await page.getByRole('link', { name: 'Asignar un plan' }).click()
  const row = page.getByRole('row').filter({ hasText: 'Menú equilibrado' })
  await row.getByRole('button', { name: 'Usar como base' }).click()
  await page.getByLabel('Nombre').last().fill('Menú de viaje')
  await press(page, 'Guardar')
  const given = card(page, 'Menú de viaje')
  await given.getByText('Cena').first().waitFor()
  expect(plans().at(-1)!.name).toBe('Menú de viaje')

  await page.getByLabel('Seleccionar todos').check()
  await refuse('updateNutPlanVisibility', 'Ahora no')
  await press(page, 'Ocultar al cliente')
  await page.getByText(`No ha funcionado con «${plans()[0]!.name}». Ahora no`).waitFor()
  expect(plans().map(({ userVisibility }) => userVisibility)).toEqual([undefined, false, false])
  await press(page, 'Ocultar al cliente')
  await expect.poll(() => plans()[0]!.userVisibility).toBe(false)

  await given.getByLabel('El cliente lo ve').check()
  await expect.poll(() => plans()[2]!.userVisibility).toBe(true)
  await given.getByLabel('Elegir Menú de viaje').check()
  await press(page, 'Quitar')
  await press(page, 'Sí, quitar')
  await given.waitFor({ state: 'detached' })
  expect(plans()).toHaveLength(2)
})
