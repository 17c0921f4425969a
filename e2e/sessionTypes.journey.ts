import { expect, it } from 'vitest'
import { db, transaction } from '../server/store/store'
import { startSystem } from './system'

const { visit, refuse } = startSystem()

it('a trainer replaces a type of session with a new one, and deletes the old one', async () => {
  transaction(() => db.SessionTypes.change('sampleSessionType7', type => void (type.removed = true)))
  const page = await visit('/agenda/tipos-de-sesion', { as: 'professional' })
  const row = (name: string) => page.locator('.types li', { hasText: name })
  const press = (name: string | RegExp) => page.getByRole('button', { name }).last().click()

  await press('Página siguiente')
  await expect.poll(() => page.locator('.types li').count()).toBe(1)
  await page.getByPlaceholder('Buscar un tipo de sesión').fill('yoga')
  await row('Yoga').getByRole('button', { name: 'Sustituir' }).click()
  await press('Sustituir')
  await press('Crear un tipo nuevo')
  await page.getByLabel('Nombre').fill('Yoga suave')
  await refuse('addSessionType', 'Ahora no puede ser')
  await press(/^Crear tipo/)
  await page.getByText('Ahora no puede ser').waitFor()
  await press(/^Crear tipo/)
  await page.getByText('Tipo creado').waitFor()
  await press('Sustituir tipo de sesión')
  await page.getByText('las citas y los bonos son ahora de «Yoga suave».').waitFor()

  await row('Yoga suave').getByRole('button', { name: 'Sustituir' }).waitFor()
  const [old] = await row('Yoga').filter({ hasNotText: 'suave' }).all()
  await old!.getByRole('button', { name: 'Eliminar' }).click()
  await press('Eliminar')
  await page.getByText('Tipo eliminado').waitFor()
  await expect.poll(() => page.locator('.types li').count()).toBe(1)
})

it('a collaborator reads who can create the missing types of session', async () => {
  transaction(() => {
    for (const { _id } of db.SessionTypes.find({})) db.SessionTypes.remove(_id)
  })
  const page = await visit('/agenda/crear/session', { as: 'collaborator' })
  await page.getByText('Solo el propietario de tu equipo puede crearlos.').waitFor()
})
