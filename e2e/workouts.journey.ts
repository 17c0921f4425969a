import { expect, it } from 'vitest'
import { startSystem } from './system'

const { visit, refuse } = startSystem()

it('builds a workout by thumb, goes on with it after a reload, and saves it', async () => {
  const page = await visit('/biblioteca/entrenamientos', { as: 'professional', phone: true })
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().click()
  const rows = page.locator('.edited-item')

  await press('Nuevo entrenamiento')
  await page.getByRole('radio', { name: /Completa/ }).check()
  await page.locator('#createNewWorkout').click()
  await page.getByLabel('Nombre').fill('Pierna para el viaje')
  for (const [at, exercise] of ['zancadas', 'plancha', 'prensa de piernas'].entries()) {
    await press('Añadir ejercicios')
    await page.getByPlaceholder('Busca un ejercicio').fill(exercise)
    await page.getByRole('button', { name: new RegExp(`^Añadir ${exercise}$`, 'i') }).click()
    await expect.poll(() => rows.count()).toBe(at + 1)
  }
  await page.getByLabel('Objetivo').nth(1).fill('40 s')
  await press('Subir Prensa de piernas')
  for (const name of ['Zancadas', 'Plancha']) {
    await page.getByLabel(`Elegir ${name}`, { exact: true }).check({ force: true })
  }
  await press('Superserie')
  await expect.poll(() => rows.count()).toBe(2)

  // The draft is written after a pause in typing.
  await page.waitForTimeout(600)
  page.on('dialog', dialog => void dialog.accept())
  await page.reload()
  await page.getByText('¿Quieres seguir con «Pierna para el viaje»?').waitFor()
  await press('Continuar')
  await expect.poll(() => page.locator('.superset .target').nth(1).inputValue()).toBe('40 s')

  await press('Guardar')
  await page.getByText('Escribe una descripción.').waitFor()
  await page.getByLabel('Descripción').fill('Sin máquinas.')
  await refuse('addWorkoutPrivate', 'Ahora no puede ser')
  await press('Guardar')
  await page.getByText('Ahora no puede ser').waitFor()
  await press('Guardar')
  await page.getByText('Ya está en tu biblioteca.').waitFor()
  await page.getByText('Pierna para el viaje').waitFor()
  await page.reload()
  await page.getByText('Pierna para el viaje').waitFor()
  expect(await page.getByText('¿Quieres seguir').count()).toBe(0)
})
