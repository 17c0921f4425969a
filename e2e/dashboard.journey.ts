import { expect, it } from 'vitest'
import { startSystem } from './system'

const system = startSystem()

it('a trainer makes a section of the home page wide, and opens a client without planned tasks', async () => {
  const page = await system.visit('/inicio-profesional', { as: 'professional' })
  const activity = page.getByRole('region', { name: 'Actividad de tus clientes' })
  const next = page.getByRole('region', { name: 'En tu agenda' })
  await activity.getByText('Fuerza en casa').first().waitFor()

  await next.getByRole('button', { name: 'Hacer más ancho' }).click()
  await page.reload()
  await next.getByRole('button', { name: 'Hacer más estrecho' }).waitFor()
  const [above, below] = [await next.boundingBox(), await activity.boundingBox()]
  expect(above!.y, 'a wide section is above the others').toBeLessThan(below!.y)

  const unplanned = page.getByRole('region', { name: 'Sin nada planificado' })
  await system.refuse('getClientsWithoutPlanification', 'Ahora no puede ser.')
  await unplanned.getByRole('button', { name: /^Abrir/ }).click()
  await unplanned.getByText('Ahora no puede ser.').waitFor()
  await unplanned.getByRole('button', { name: 'Reintentar' }).click()
  await unplanned.getByRole('link').first().click()
  await page.waitForURL('**/planificacion')
})

it('a trainer shows one section of the home page on a phone, and signs out', async () => {
  const page = await system.visit('/inicio-profesional', { as: 'professional', phone: true })
  await page.getByLabel('Qué se muestra').selectOption('behind')
  await page.getByRole('region', { name: 'En tu agenda' }).waitFor({ state: 'hidden' })
  await page.getByRole('region', { name: 'Se están quedando atrás' }).waitFor()

  await page.getByRole('button', { name: 'Menú principal' }).click()
  await page.getByRole('button', { name: 'Más', exact: true }).click()
  await page.getByRole('button', { name: 'Cerrar sesión' }).click()
  await page.waitForURL('**/acceso-profesionales')
})
