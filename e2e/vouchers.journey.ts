import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { giveVoucher, takeSession } from '../server/areas/vouchers'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const system = startSystem()
const dialog = (page: Page, name: string) => page.getByRole('dialog', { name })
const row = (page: Page, name: string) => page.getByRole('article', { name, exact: true })

const openProducts = async (page: Page) => page.getByRole('tab', { name: 'Planes y productos' }).click()

it('a trainer gives a client a voucher, uses and returns its sessions, and the client sees the same', async () => {
  const page = await system.visit('/clientes/sampleClient01/informacion', { as: 'professional' })
  await openProducts(page)
  await page.getByRole('button', { name: 'Dar un bono' }).click()
  const composer = dialog(page, 'Dar un bono de sesiones')
  await composer.getByLabel('Nombre').fill('Dos de prueba')
  await composer.getByLabel('Número de sesiones').fill('2')
  await composer.getByText('Se renueva o caduca').click()
  await composer.getByText('Caduca', { exact: true }).click()
  await composer.getByText('Unos días después de darlo').click()
  await composer.getByLabel('Número de días').fill('30')
  await system.refuse('addSessionVoucherToClient', 'Ahora no se puede')
  await composer.getByRole('button', { name: 'Dar el bono' }).click()
  await page.getByText('Ahora no se puede').waitFor()
  await composer.getByRole('button', { name: 'Dar el bono' }).click()
  const newVoucher = row(page, 'Dos de prueba')
  await newVoucher.getByText('0/2').waitFor()

  const use = async (comment: string) => {
    await newVoucher.getByRole('button', { name: 'Usar una sesión' }).click()
    const form = dialog(page, 'Usar una sesión')
    await form.getByLabel('Quién la ha dado').selectOption({ label: 'Diego Navarro' })
    await form.getByLabel('Comentario').fill(comment)
    await form.getByRole('button', { name: 'Usar una sesión' }).click()
    await form.waitFor({ state: 'hidden' })
  }
  await use('Fuerza')
  await newVoucher.getByText('1/2', { exact: true }).waitFor()
  await newVoucher.getByText('Diego Navarro').waitFor()
  await use('Carrera')
  await page.getByText('Era la última sesión').waitFor()
  await newVoucher.waitFor({ state: 'detached' })

  const client = await system.visit('/mas', { as: 'client', phone: true })
  await client.getByRole('link', { name: /^Historial/ }).click()
  await row(client, 'Dos de prueba').getByText('Completado').waitFor()
  await row(client, 'Dos de prueba').getByText('Carrera').waitFor()

  await page.getByRole('button', { name: /^Historial/ }).click()
  const usedVoucher = dialog(page, 'Historial de bonos').getByRole('article', { name: 'Dos de prueba' })
  await usedVoucher.getByRole('button', { name: 'Reactivar' }).click()
  await usedVoucher.getByRole('button', { name: 'Devolver la sesión 1' }).click()
  await answer(page, 'Devolver')
  await usedVoucher.waitFor({ state: 'detached' })
  await row(client, 'Dos de prueba').waitFor({ state: 'detached' })
  await client.goBack()
  await row(client, 'Dos de prueba').getByText('1/2', { exact: true }).waitFor()
})

it('a trainer plans a session for a client with a voucher, and reads how to deduct it, but not in later edits', async () => {
  const hint = 'La sesión no gasta bonos.'
  const page = await system.visit('/clientes/sampleClient01/planificacion', { as: 'professional' })
  await page.getByRole('button', { name: 'Crear evento' }).click()
  await page.getByText('Sesión', { exact: true }).click()
  await page.getByRole('combobox', { name: 'Tipo de sesión' }).click()
  await page.getByRole('option', { name: 'Yoga' }).click()
  await page.getByLabel('Título').fill('Yoga en casa')
  await page.getByText(hint).waitFor()
  await page.getByRole('button', { name: 'Añadir', exact: true }).last().click()
  const session = () => db.LiveSessions.findOne({ title: 'Yoga en casa' })
  await expect.poll(session).toBeDefined()

  // The trainer may have deducted the session meanwhile, and must not do it twice.
  await page.goto(system.address(`/agenda/crear/edit?liveSession=${session()!._id}`))
  for (const name of ['Continuar', 'Continuar', 'Revisar'])
    await page.getByRole('button', { name, exact: true }).click()
  await page.getByRole('dialog').getByText('María García López').waitFor()
  expect(await page.getByText(hint).count()).toBe(0)
})

it('a trainer changes a renewing voucher and all later ones, and ends its renewals', async () => {
  const page = await system.visit('/clientes/sampleClient02/informacion', { as: 'professional' })
  await openProducts(page)
  await page.getByRole('button', { name: 'Editar: Cuatro al mes' }).click()
  const editor = dialog(page, 'Editar el bono')
  await editor.getByText('Cómo se renueva un bono no se puede cambiar').waitFor()
  expect(await editor.getByLabel('Cada').isDisabled()).toBe(true)
  await editor.getByLabel('Nombre').fill('Cinco al mes')
  await editor.getByLabel('Número de sesiones').fill('5')
  await editor.getByRole('button', { name: 'Guardar' }).click()
  const scope = dialog(page, '¿Para qué bonos son los cambios?')
  await scope.getByText('Para este y los siguientes').click()
  await scope.getByRole('button', { name: 'Guardar' }).click()
  await row(page, 'Cinco al mes').getByText('1/5').waitFor()

  // Before the service starts, the later vouchers do not exist yet, so every change applies to them, too.
  transaction(() =>
    db.Clients.change('sampleClient02', ({ subscriptionData }) => {
      subscriptionData.sessionVouchers!.find(({ name }) => name === 'Cinco al mes')!.waits = true
    }),
  )
  await page.getByRole('button', { name: 'Editar: Cinco al mes' }).click()
  await editor.getByLabel('Nombre').fill('Cinco')
  await editor.getByRole('button', { name: 'Guardar' }).click()
  await answer(page, 'Guardar')
  const voucher = row(page, 'Cinco')
  await voucher.waitFor()

  await voucher.getByRole('button', { name: 'Eliminar: Cinco' }).click()
  await page.getByText('Eliminarlo y no renovarlo más').click()
  await page.locator('#confirmDeleteVoucher').click()
  await voucher.waitFor({ state: 'detached' })
})

it('a trainer saves a voucher without a name and a type of session, and the suggested ones are stored', async () => {
  const clientId = 'sampleClient03'
  const { _id, name, color } = db.SessionTypes.findOne({ removed: { $ne: true } })!
  const type = { _id, name, color }
  const voucherId = transaction(() => {
    const { id } = giveVoucher(clientId, { name: '', sessions: '3', categorySession: [type] })
    takeSession(clientId, id, { sessionDate: new Date('2026-01-10'), professionalId: '', profName: 'Ana' })
    return id
  })
  const stored = () =>
    db.Clients.findOne(clientId)!.subscriptionData.sessionVouchers!.find(({ id }) => id === voucherId)!
  const page = await system.visit(`/clientes/${clientId}/informacion`, { as: 'professional' })
  await openProducts(page)
  await page.getByRole('button', { name: 'Corregir la sesión 1' }).click()
  await dialog(page, 'Corregir una sesión usada').getByRole('button', { name: 'Guardar' }).click()
  await expect.poll(() => stored().redeemDates![0]!.categorySession?._id).toBe(_id)
  await page.getByRole('button', { name: 'Editar: Bono de sesiones' }).click()
  await dialog(page, 'Editar el bono').getByRole('button', { name: 'Guardar' }).click()
  await answer(page, 'Guardar')
  await expect.poll(() => stored().name).toBe('Bono')
})

it('a team member sees the vouchers of a client who has no plan', async () => {
  const clientId = 'sampleClient09'
  transaction(() => {
    db.Clients.change(clientId, ({ subscriptionData }) => void delete subscriptionData.planActive)
    giveVoucher(clientId, { name: 'Diez sesiones', sessions: '10' })
  })
  const page = await system.visit(`/clientes/${clientId}/informacion`, { as: 'collaborator' })
  await openProducts(page)
  await row(page, 'Diez sesiones').getByRole('button', { name: 'Usar una sesión' }).waitFor()
})
