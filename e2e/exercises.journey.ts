import { expect, it } from 'vitest'
import { answer } from './questions'
import { startSystem } from './system'

const { visit, refuse } = startSystem()

const photo = (name: string) => ({
  name: `${name}.svg`,
  mimeType: 'image/svg+xml',
  buffer: Buffer.from(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 9"><path d="M0 0h16v9H0z"/></svg>',
  ),
})

it('a trainer adds an exercise with three photos, finds it by its tag, edits it and deletes it', async () => {
  const page = await visit('/biblioteca/ejercicios', { as: 'professional', phone: true })
  const press = (name: string | RegExp) => page.getByRole('button', { name }).last().click()

  await press('Nuevo ejercicio')
  await page.getByLabel('Nombre').fill('Salto del tigre')
  await page.getByText('Fotos', { exact: true }).click()
  const files = page.locator('.photo-slots input[type=file]:not([capture])')
  for (const at of [0, 1, 2]) await files.nth(at).setInputFiles(photo(`photo${at}`))
  await page.getByLabel('Etiquetas', { exact: true }).fill('Circo,')
  await refuse('addExercisePrivate', 'Ahora no puede ser')
  await press('Crear')
  await page.getByText('Ahora no puede ser').waitFor()
  await press('Crear')
  await page.getByText('Ya está en tu biblioteca.').waitFor()
  await page.locator('.exercisesCard:first-child', { hasText: 'Salto del tigre' }).waitFor()

  await page.getByRole('combobox', { name: 'Filtrar por etiquetas' }).click()
  await page.getByRole('option', { name: 'circo' }).click()
  await page.keyboard.press('Escape')
  await expect.poll(() => page.locator('.exercisesCard').count()).toBe(1)

  await page.locator('.exercisesCard button').click()
  expect(await page.locator('.photo-slots img').count()).toBe(3)
  await page.getByLabel('Nombre').fill('Salto del león')
  await press('Guardar')
  await page.getByText('Cambios guardados').waitFor()
  await page.locator('.exercisesCard', { hasText: 'Salto del león' }).getByRole('button').click()
  await press('Eliminar')
  await answer(page, 'Eliminar')
  await page.getByText('El ejercicio ya no está en la biblioteca.').waitFor()
  await page.getByText('Ningún ejercicio coincide').waitFor()
})

it('a trainer adds a video, which is at the top of the list until the next search', async () => {
  const page = await visit('/biblioteca/videos', { as: 'professional' })
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  const cards = page.locator('.picture-card')
  await press('Nuevo vídeo')
  await page.getByLabel('Nombre').fill('Zancadas en la arena')
  await press('Crear')
  await expect.poll(() => cards.first().textContent()).toContain('Zancadas en la arena')
  await page.getByLabel('Buscar un vídeo').fill('core')
  await cards.getByText('Zancadas en la arena').waitFor({ state: 'detached' })
})
