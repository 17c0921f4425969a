import { expect, it } from 'vitest'
import { PROFESSIONAL } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const { visit, refuse } = startSystem()

it('a trainer adds a food, finds it at the top of the list, edits it and deletes it', async () => {
  const page = await visit('/biblioteca/alimentos', { as: 'professional' })
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  const fill = async (values: { [label: string]: string }) => {
    for (const [label, value] of Object.entries(values)) await page.getByLabel(label).fill(value)
  }
  const row = (name: string) => page.getByRole('row', { name })

  await press('Nuevo alimento')
  await fill({ Nombre: 'Zumo de zanahoria', 'Energía (kcal)': '40', 'Hidratos (g)': '9,3' })
  await press('Crear')
  await expect.poll(() => page.getByText('Escribe un número.').count()).toBe(2)
  await fill({ 'Proteínas (g)': '0,9', 'Grasas (g)': '0', Medida: 'Vaso', 'Pesa (g)': '200' })
  await refuse('addFood', 'Ahora no puede ser')
  await press('Crear')
  await page.getByText('Ahora no puede ser').waitFor()
  await press('Crear')
  await page.getByText('Ya está en tu biblioteca.').waitFor()
  await expect.poll(() => page.getByLabel('Nombre').inputValue()).toBe('')
  await press('Cancelar')
  await expect.poll(() => page.getByRole('row').nth(1).textContent()).toContain('Zumo de zanahoria')

  await row('Zumo de zanahoria').getByText('Zumo de zanahoria').click()
  // The measure was saved, although the trainer has not clicked the button that adds it.
  await page.getByRole('button', { name: 'Quitar Vaso' }).waitFor()
  await page.getByText('Suplemento', { exact: true }).last().click()
  await press('Guardar')
  await page.getByText('El alimento está al día.').waitFor()
  await row('Zumo de zanahoria').getByRole('button', { name: 'Eliminar' }).click()
  await page.getByRole('alertdialog', { name: '¿Eliminar «Zumo de zanahoria»?' }).waitFor()
  await answer(page, 'Eliminar')
  await page.getByText('El alimento ya no está en la biblioteca.').waitFor()
  await row('Zumo de zanahoria').waitFor({ state: 'detached' })
})

it('a trainer adds a recipe, which is at the top of the list until it is deleted', async () => {
  const page = await visit('/biblioteca/recetas', { as: 'professional' })
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  const cards = page.locator('.picture-card')
  await cards.filter({ hasText: 'Bacalao con tomate' }).waitFor()
  await press('Nueva receta')
  await page.getByLabel('Nombre').fill('Bacalao con tomate')
  await page.getByText('Nada', { exact: true }).click()
  await press('Crear')
  await page.getByText('Ya hay una receta con este nombre.').waitFor()
  await page.getByLabel('Nombre').fill('Zarangollo')
  await press('Crear')
  await page.getByText('Ya está en tu biblioteca.').waitFor()
  await expect.poll(() => cards.first().textContent()).toContain('Zarangollo')

  await cards.first().click()
  await press('Eliminar')
  await answer(page, 'Eliminar')
  await cards.getByText('Zarangollo').waitFor({ state: 'detached' })
})

it('a team member submits a recipe, and the owner approves it', async () => {
  transaction(() =>
    db.Professionals.change(
      PROFESSIONAL,
      ({ preferences }) => void (preferences!.colab!.validateContent = true),
    ),
  )
  const member = await visit('/biblioteca/recetas', { as: 'collaborator', phone: true })
  await member.getByRole('button', { name: 'Nueva receta' }).last().click()
  await member.getByLabel('Nombre').fill('Arroz caldoso')
  await member.getByText('Nada', { exact: true }).click()
  await member.getByRole('button', { name: 'Crear' }).click()
  await member.getByText('Hasta entonces está en «Contenido por validar».').waitFor()

  const page = await visit('/biblioteca/validar', { as: 'professional' })
  await page.getByText('Arroz caldoso').click()
  await page.getByRole('button', { name: 'Aprobar', exact: true }).last().click()
  await answer(page, 'Aprobar')
  await page.getByText('Ya está en la biblioteca.').waitFor()
  await member
    .getByLabel('Buscar una receta')
    .or(member.getByPlaceholder('Buscar una receta'))
    .first()
    .fill('caldoso')
  await member.getByText('Arroz caldoso').waitFor()
})
