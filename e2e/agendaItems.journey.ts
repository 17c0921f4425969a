import { expect, it } from 'vitest'
import { startSystem } from './system'

const { visit } = startSystem()

it('marks who came, takes somebody out of a full session and back in, and ends the series', async () => {
  const page = await visit('/agenda', { as: 'professional' })
  await page.getByText('HIIT en grupo').first().click()
  const dialog = page.getByRole('dialog').filter({ hasText: 'Sesión presencial' })
  const rowOf = (name: string) => dialog.getByRole('listitem').filter({ hasText: name })
  await rowOf('Álvaro').getByRole('button', { name: 'Ha venido' }).first().click()
  await dialog.getByText('13% (1/8)').waitFor()

  await rowOf('Begoña').getByRole('button', { name: 'Más acciones' }).click()
  await page.getByRole('menuitem', { name: 'Cancelar la reserva' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancelar la reserva' }).click()
  await dialog.getByText('1/7').waitFor()
  expect(await rowOf('Begoña').count()).toBe(0)
  await dialog.getByRole('button', { name: 'Deshacer' }).click()
  await page.getByText('Es la última plaza libre.').waitFor()
  await page.getByRole('button', { name: 'Sí, reservar' }).click()
  await rowOf('Begoña').waitFor()

  await dialog.getByRole('button', { name: 'Eliminar' }).click()
  await page.getByRole('button', { name: 'Sí, eliminar' }).click()
  await page.getByRole('button', { name: 'Toda la serie' }).click()
  await page.getByText('HIIT en grupo').first().waitFor({ state: 'detached' })
})
