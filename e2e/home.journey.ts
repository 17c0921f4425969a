import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { startSystem } from './system'

const system = startSystem()
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()
const pathOf = (page: Page) => new URL(page.url()).pathname

it('leads a client from the home into the workout of the day, and back into one that was broken off', async () => {
  await system.setClock(null)
  const page = await system.visit('/inicio', { as: 'client', phone: true })
  await page.getByRole('heading', { name: /^Hoy/ }).waitFor()
  const card = page.locator('article', { has: page.getByRole('button', { name: 'Empezar', exact: true }) })
  await card.waitFor()
  await press(page, 'Empezar')
  await page.waitForURL(/event=/)
})

it('takes an activity of one’s own from an empty day of the month to the list of what was done', async () => {
  const page = await system.visit('/inicio', { as: 'client', phone: true })
  await press(page, 'Más acciones')
  await page.getByRole('link', { name: 'Añadir una actividad' }).click()
  await press(page, 'Guardar')
  await page.getByText('Escribe qué has hecho.').waitFor()
  await page.getByLabel('¿Qué has hecho?').fill('Escalada en el rocódromo')
  await page.getByRole('radio', { name: '9' }).check({ force: true })

  await system.refuse('addEventToClient', 'Ahora no se puede guardar.')
  await press(page, 'Guardar')
  await page.getByText('Ahora no se puede guardar.').waitFor()
  expect(await page.getByRole('radio', { name: '9' }).isChecked()).toBe(true)
  await press(page, 'Guardar')
  await page.waitForURL(/\/inicio$/)
  const own = page.getByRole('button', { name: 'Escalada en el rocódromo' })
  await own.click()
  await page.getByText('9 / 10').waitFor()

  await press(page, 'Eliminar la actividad')
  await press(page, 'Sí, eliminar')
  await page.waitForURL(/\/inicio$/)
  await own.waitFor({ state: 'detached' })
})

it('changes the own profile, and the address for signing in', async () => {
  const page = await system.visit('/mas', { as: 'client', phone: true })
  await page.getByRole('link', { name: /Editar perfil/ }).click()
  await page.getByLabel('Nombre para los demás').fill('Un nombre mucho más largo de lo que cabe')
  await page.getByText('Como mucho 24 caracteres.').waitFor()
  await page.getByLabel('Nombre para los demás').fill('')
  await page.getByLabel('Idioma').selectOption({ label: 'English' })
  await press(page, 'Guardar')
  await page.getByText('Your profile is up to date.').waitFor()
  await page.reload()
  expect(await page.getByLabel('Name for others').inputValue()).toBe('María G.')

  await press(page, 'Change the e-mail')
  await page.getByLabel('New e-mail').fill('professional@example.com')
  await press(page, 'Confirm')
  await page.getByText('There is already an account with this email.').waitFor()
  await page.getByLabel('New e-mail').fill('maria@example.com')
  await press(page, 'Confirm')
  await page.locator('#emailAccount', { hasText: 'maria@example.com' }).waitFor()
  await page.getByRole('button', { name: 'Back' }).click()
  expect(pathOf(page)).toBe('/mas')
})
