import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { COLLABORATORS, PROFESSIONAL } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const system = startSystem()
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

it('the owner invites a team member, and finds the invitation in the list', async () => {
  const page = await system.visit('/equipo', { as: 'professional' })
  await press(page, 'Invitar a alguien')
  await press(page, 'Enviar la invitación')
  await page.getByText('Escribe un correo electrónico válido.').waitFor()
  await page.getByLabel('Correo electrónico').fill(' Nora.Vidal@Example.com ')
  await page.getByLabel('Nombre').fill('Nora')
  await page.getByLabel('Apellidos').fill('Vidal')
  await press(page, 'Enviar la invitación')
  await page.getByText('Invitación enviada').waitFor()
  await page.getByRole('tab', { name: /Invitaciones/ }).click()
  await page.getByText('nora.vidal@example.com').waitFor()
})

it('the owner removes a team member, who must have no clients left and is signed out at once', async () => {
  const diego = await system.visit('/inicio-profesional', { as: 'collaborator' })
  const page = await system.visit('/equipo', { as: 'professional' })
  const row = page.getByRole('row', { name: /Diego Navarro/ })
  await row.getByRole('button', { name: /Quitar del equipo/ }).click()
  await page.getByText(/Todavía tiene clientes asignados/).waitFor()

  transaction(() => {
    for (const { _id } of db.Clients.find({ 'subscriptionData.collaboratorId': COLLABORATORS[0] }))
      db.Clients.change(_id, ({ subscriptionData }) => (subscriptionData.collaboratorId = [PROFESSIONAL]))
  })
  await row.getByRole('button', { name: /Quitar del equipo/ }).click()
  await answer(page, 'Quitar')
  await row.waitFor({ state: 'detached' })
  await diego.waitForURL('**/acceso-profesionales?next=**')
  expect(db.Professionals.findOne(COLLABORATORS[0])!.subscriptionData!.archived).toBe(true)
})
