import { expect, it } from 'vitest'
import { startSystem } from './system'

const { visit, setClock } = startSystem()
const NOW = '2032-03-01T09:00:00Z'
const MONDAY = '2032-03-08'

it('a trainer in Madrid plans a task for a Monday, and a client in any time zone sees it on that day', async () => {
  await setClock(NOW)
  const open = async (path: string, as: 'professional' | 'client', timeZone: string) => {
    const page = await visit(path, { as, timeZone })
    await page.clock.install({ time: new Date(NOW) })
    await page.goto(page.url())
    return page
  }
  const trainer = await open('/clientes/sampleClient01/planificacion', 'professional', 'Europe/Madrid')
  const day = trainer.locator(`.calendar-sheet [data-date="${MONDAY}"]`).first()
  await day.click({ position: { x: 60, y: 60 } })
  await trainer.getByText('Cardio', { exact: true }).click()
  await trainer.getByLabel('Objetivo').fill('5 km')
  await trainer.getByRole('button', { name: 'Añadir', exact: true }).last().click()
  await trainer.locator('.client-entry', { hasText: 'Correr' }).waitFor()

  for (const timeZone of ['Pacific/Auckland', 'America/Los_Angeles']) {
    const page = await open('/inicio', 'client', timeZone)
    const task = page.locator(`section[aria-labelledby="day-${MONDAY}"] article`, { hasText: '5 km' })
    await expect.poll(() => task.count(), { timeout: 15_000 }).toBe(1)
  }
})
