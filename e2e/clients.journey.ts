import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { db, transaction } from '../server/store/store'
import { closeNotice } from './notice'
import { answer } from './questions'
import { startSystem } from './system'

const system = startSystem()

const row = (page: Page, name: string) => page.locator('#mainTable tbody tr', { hasText: name })
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click()
const search = (page: Page, text: string) => page.getByLabel('Nombre o correo').fill(text)
const noMatch = (page: Page) => page.getByText('Ningún cliente coincide', { exact: true })
const openMenu = async (page: Page, name: string, item: string) => {
  await row(page, name).getByRole('button', { name: 'Acciones' }).click()
  await page.getByRole('menuitem', { name: item }).click()
}

describe('the client list', () => {
  it('a trainer tags all clients but one, including those that the list has not loaded', async () => {
    const page = await system.visit('/clientes', { as: 'professional' })
    await row(page, 'Daniel Cano').waitFor()
    await page.getByRole('checkbox', { name: 'Seleccionar todos' }).check({ force: true })
    await page.getByLabel('Seleccionar Daniel Cano').uncheck({ force: true })
    const selected = Number(await page.locator('.selection-bar .badge').textContent())
    expect(selected).toBeGreaterThan(await page.locator('#mainTable tbody tr').count())

    await press(page, 'Asignar etiquetas')
    const dialog = page.getByRole('dialog', { name: 'Asignar etiquetas' })
    await dialog.getByLabel('Etiquetas').click()
    await page.getByRole('option', { name: 'maratón 2027' }).click()
    await page.keyboard.press('Escape')
    await dialog.getByRole('button', { name: 'Asignar etiquetas' }).click()
    await closeNotice(page, 'Las etiquetas se han asignado.')
    expect(await page.locator('.selection-bar').count()).toBe(0)

    await press(page, 'Filtros')
    const tags = (await page.locator('#filterModal .clientTag').allTextContents()).map(tag => tag.trim())
    expect(tags.slice(-2), 'accents do not matter for the order').toEqual(['pérdida de peso', 'presencial'])
    await page.getByRole('dialog').getByText('maratón 2027').click()
    await page.getByText(`Coinciden: ${selected}`).waitFor()
    await press(page, 'Aplicar los filtros')
    await search(page, 'daniel cano')
    await noMatch(page).waitFor()
  })

  it('a trainer archives a subscribed client after a first attempt fails, and restores client and subscription', async () => {
    const page = await system.visit('/clientes', { as: 'professional' })
    await search(page, 'amelia')
    await openMenu(page, 'Amelia Clarke', 'Archivar')
    await system.refuse('archiveClient', 'La plataforma de pagos no responde.')
    await answer(page, 'Cancelar y archivar')
    await page.getByText('La plataforma de pagos no responde.').waitFor()
    await answer(page, 'Cancelar y archivar')
    await row(page, 'Amelia Clarke').waitFor({ state: 'detached' })

    await noMatch(page).waitFor()
    await press(page, 'Clientes archivados')
    const archived = page.locator('#archived tr', { hasText: 'Amelia Clarke' })
    await archived.getByRole('button', { name: 'Reactivar' }).click()
    await archived.waitFor({ state: 'detached' })
    await page.getByLabel('Qué clientes se muestran').selectOption('allActiveClients')
    await search(page, 'amelia')
    await row(page, 'Amelia Clarke').getByText('Finaliza el').waitFor()
    await page.getByText('Su suscripción está cancelada y no se renovará.').waitFor()
    await press(page, 'Mantener la suscripción')
    await row(page, 'Amelia Clarke').getByText('Finaliza el').waitFor({ state: 'detached' })
  })

  it('a trainer double-clicks the button that gives access, and the client gets one mail', async () => {
    const page = await system.visit('/clientes', { as: 'professional' })
    await search(page, 'hugo peña')
    const button = row(page, 'Hugo Peña').getByRole('button', { name: 'Enviar el acceso' })
    await button.dblclick()
    await page.getByText('Has invitado a Hugo Peña').waitFor()
    // With a fast server, the mail is already sent at the second click.
    await button.dispatchEvent('click', { detail: 2 })
    await page.waitForTimeout(1000)
    const mails = await system.mails()
    expect(mails.filter(({ to }) => to === 'hugo.pena@example.com')).toHaveLength(1)
  })

  it('a trainer returns from a client to the same filters, and from another area to the default ones', async () => {
    const page = await system.visit('/clientes', { as: 'professional' })
    const table = page.getByLabel('Qué clientes se muestran')
    await table.selectOption('allActiveClients')
    await search(page, 'carmen')
    await page.getByRole('link', { name: 'Carmen del Río' }).click()
    await page.getByRole('tab', { name: 'Pagos' }).waitFor()
    await page.getByRole('link', { name: 'Clientes' }).click()
    await row(page, 'Carmen del Río').waitFor()
    expect(await table.inputValue()).toBe('allActiveClients')

    await page.getByRole('link', { name: 'Agenda' }).click()
    await page.waitForURL('**/agenda')
    await page.getByRole('link', { name: 'Clientes' }).click()
    await row(page, 'Daniel Cano').waitFor()
    expect(await table.inputValue()).toBe('asigned')
  })

  it('a trainer opens the next client on the same page as the previous one', async () => {
    const page = await system.visit('/clientes', { as: 'professional' })
    await page.getByRole('link', { name: 'Daniel Cano' }).click()
    await page.getByRole('link', { name: 'Calendario' }).click()
    await page.waitForURL('**/planificacion')
    await page.getByRole('link', { name: 'Clientes' }).click()
    await page.getByRole('link', { name: 'Félix Carrasco' }).click()
    await page.waitForURL('**/planificacion')
    await page.getByText('Félix Carrasco').first().waitFor()
  })

  it('a trainer assigns a client to a team member, who sees the client at once', async () => {
    const member = await system.visit('/clientes', { as: 'collaborator' })
    await search(member, 'daniel cano')
    await noMatch(member).waitFor()

    const page = await system.visit('/clientes', { as: 'professional' })
    await page.getByLabel('Seleccionar Daniel Cano').check({ force: true })
    await press(page, 'Asignar al equipo')
    await page.getByRole('dialog').getByText('Diego Navarro', { exact: true }).click()
    await page
      .getByRole('radiogroup', { name: '¿Quién deja de llevarlos?' })
      .getByText('Hannah Brooks')
      .click()
    await page.getByRole('button', { name: 'Asignar', exact: true }).click()
    await row(member, 'Daniel Cano').waitFor()
    await row(page, 'Daniel Cano').getByText('Diego Navarro', { exact: true }).waitFor()
  })
})

it('a trainer downloads a list of the people who left the sign-up', async () => {
  const page = await system.visit('/clientes/leads', { as: 'professional' })
  await page.getByText('Claudia Nieto').waitFor()
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, 'Descargar CSV')])
  expect(download.suggestedFilename()).toBe('Leads.csv')
})

it('a trainer without clients sees a single button to add them, and no search field', async () => {
  await transaction(() => {
    for (const table of [db.Clients, db.Guests]) table.find({}).forEach(({ _id }) => table.remove(_id))
  })
  const page = await system.visit('/clientes', { as: 'professional' })
  await press(page, 'Añadir clientes')
  await page.getByRole('dialog').waitFor()
  await page.keyboard.press('Escape')
  expect(await page.getByRole('button', { name: /^Añadir/ }).count()).toBe(1)
  expect(await page.getByLabel('Nombre o correo').count()).toBe(0)
})
