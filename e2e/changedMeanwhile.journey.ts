import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import type { CalEvent } from '@/both/contract/calEvents'
import { datesIn } from '@/both/dateForms'
import { joinSession } from '../server/areas/agenda'
import { planDelivery } from '../server/areas/tasks'
import { CLIENT, PROFESSIONAL } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { addGuest, addPlan, buy, dataOf } from '../server/testingPlans'
import { runDueWork } from '../server/work/dueWork'
import { answer } from './questions'
import { startSystem } from './system'

const { visit } = startSystem()

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()
const entry = (page: Page, title: string) => page.locator('.client-entry', { hasText: title }).first()

/** Deletes the client's open tasks, adds a task with these fields, and returns its id. */
const plan = (clientId: string, fields: Partial<CalEvent>) =>
  transaction(() => {
    for (const table of [db.CalEvents, db.CalEventsNutrition])
      for (const { _id } of table.find({ clientId, completed: false })) table.remove(_id)
    const [date, times] = [new Date(), { createdAt: new Date(), updatedAt: new Date() }]
    const task = { clientId, professionalId: PROFESSIONAL, date, completed: false, removed: false, ...times }
    const id = db.CalEvents.insert({ ...task, type: 'cardio', title: 'Correr', ...fields })
    planDelivery(db.CalEvents.findOne(id)!)
    return id
  })

it('a trainer deletes a task, and is asked again if the client has completed it meanwhile', async () => {
  const clientId = 'sampleClient06'
  const id = plan(clientId, { cardioText: '5 km' })
  const trainer = await visit(`/clientes/${clientId}/planificacion`, { as: 'professional' })
  await entry(trainer, 'Correr').click()
  await press(trainer, 'Eliminar')
  await trainer.getByRole('alertdialog').waitFor()
  transaction(() => db.CalEvents.change(id, task => void (task.completed = true)))
  await trainer.locator('.event-header').getByText('Completado').waitFor()
  await answer(trainer, 'Eliminar')
  await trainer.getByText('El cliente lo ha completado mientras tanto').waitFor()
  await answer(trainer, 'Volver')
  await trainer.getByRole('alertdialog').waitFor({ state: 'detached' })
  expect(db.CalEvents.findOne(id)!.removed).toBe(false)
})

it('a trainer moves or edits a workout, and is asked again if the client has completed it meanwhile', async () => {
  const clientId = 'sampleClient06'
  const { workout } = db.CalEvents.findOne({ type: 'workout', 'workout.name': 'Pierna A' })!
  const own = { ...workout!, name: 'Pierna de hoy' }
  const id = plan(clientId, { type: 'workout', title: own.name, workout: own })
  const week = 7 * 24 * 3_600_000
  const { date } = db.CalEvents.findOne(id)!
  const later = { ...db.CalEvents.findOne(id)!, _id: 'aWeekLater', date: new Date(date.getTime() + week) }
  transaction(() => db.CalEvents.insert(later))
  const finish = (completed: boolean) =>
    transaction(() => db.CalEvents.change(id, task => void (task.completed = completed)))
  const trainer = await visit(`/clientes/${clientId}/planificacion?event=${id}`, { as: 'professional' })
  const question = trainer.getByText('El cliente lo ha completado mientras tanto')

  await press(trainer, 'Cambiar la fecha')
  const moved = datesIn('es').shortDay(new Date(date.getTime() + week / 7))
  await trainer.getByRole('textbox', { name: 'Fecha' }).fill(moved)
  finish(true)
  await trainer.locator('#saveDateCalEvent').click()
  await question.waitFor()
  await answer(trainer, 'Volver')
  await trainer.getByRole('alertdialog').waitFor({ state: 'detached' })
  expect(db.CalEvents.findOne(id)!.date).toEqual(date)

  finish(false)
  await trainer.reload()
  await entry(trainer, own.name).click()
  await press(trainer, 'Editar')
  await trainer.getByRole('textbox', { name: 'Descripción' }).fill('Sin saltos')
  finish(true)
  await entry(trainer, own.name).locator('.done').waitFor({ state: 'attached' })
  await press(trainer, 'Guardar')
  await question.waitFor()
  await answer(trainer, 'Continuar')
  await answer(trainer, 'Los 2')
  await expect.poll(() => db.CalEvents.findOne('aWeekLater')!.workout!.description).toBe('Sin saltos')
})

it('a trainer deletes a series, and is asked again if a client has booked a later date meanwhile', async () => {
  const trainer = await visit('/agenda/sesiones', { as: 'professional' })
  await trainer.getByText('HIIT en grupo').first().click()
  await trainer.getByRole('dialog').getByText('Begoña').waitFor()
  await press(trainer, 'Eliminar: HIIT en grupo')
  await answer(trainer, 'Eliminar')
  await trainer.getByRole('button', { name: 'Toda la serie' }).waitFor()
  const last = db.LiveSessions.find({ title: 'HIIT en grupo' }, { sort: { date: -1 } })[0]!._id
  transaction(() => joinSession(last, CLIENT))
  await answer(trainer, 'Toda la serie')
  await trainer.getByText('alguna fecha de la serie').waitFor()
  await answer(trainer, 'Volver')
  await trainer.getByRole('alertdialog').waitFor({ state: 'detached' })
  expect(db.LiveSessions.findOne(last)!.removed).toBe(false)
})

it('a trainer archives a client offline, and is asked again if the client has bought a plan meanwhile', async () => {
  const id = addGuest()
  transaction(() => db.Clients.change(id, draft => (draft.subscriptionData.collaboratorId = [PROFESSIONAL])))
  const page = await visit('/clientes', { as: 'professional' })
  await page.getByLabel('Nombre o correo').fill('nora')
  const row = page.locator('#mainTable tbody tr', { hasText: 'Nora' })
  await row.getByRole('button', { name: 'Acciones' }).click()
  await page.context().setOffline(true)
  buy(id, addPlan({ name: 'Platino' }))
  await page.getByRole('menuitem', { name: 'Archivar' }).click()
  await page.context().setOffline(false)
  await page.getByText('Este cliente tiene una suscripción activa').waitFor()
  expect(dataOf(id).archived).toBeUndefined()
  await answer(page, 'Cancelar y archivar')
  await expect.poll(() => dataOf(id)).toMatchObject({ archived: true, cancel_at_period_end: true })
})

it('a client answers a form while the trainer replaces it, and no answer is lost', async () => {
  const [first] = transaction(() =>
    ['¿Fumas?', '¿Tienes dolor?'].map(question =>
      db.Forms.insert({
        name: `Sobre «${question}»`,
        questions: [{ question }],
        owner: PROFESSIONAL,
        team: PROFESSIONAL,
        removed: false,
        automatic: false,
      }),
    ),
  )
  const id = plan(CLIENT, { type: 'programForm', title: 'Formulario', formId: first })
  runDueWork()
  const trainer = await visit(`/clientes/${CLIENT}/planificacion`, { as: 'professional' })
  const client = await visit(`/formularios/${id}`, { as: 'client', phone: true })
  const selectForm = async (form: string) => {
    await entry(trainer, 'Formulario').click()
    await press(trainer, 'Editar')
    await trainer.getByRole('combobox', { name: 'Formulario' }).click()
    await trainer.getByRole('option', { name: form }).click()
  }
  const send = async (text: string) => {
    await client.getByRole('textbox').fill(text)
    await press(client, 'Enviar')
    await answer(client, 'Enviar')
    await client.waitForURL(url => !url.pathname.startsWith('/formularios'))
  }
  await client.getByText('¿Fumas?', { exact: false }).first().waitFor()
  await selectForm('¿Tienes dolor?')
  await press(trainer, 'Guardar')
  await trainer.getByText('Los cambios están guardados.').waitFor()
  runDueWork()
  await send('Solo los domingos')

  await selectForm('¿Fumas?')
  await client.getByText('¿Tienes dolor?').click()
  await send('En la rodilla')
  await press(trainer, 'Guardar')
  await trainer.getByText('El cliente ha contestado mientras tanto').waitFor()
  await answer(trainer, 'Volver')
  const { forms = [] } = db.Clients.findOne(CLIENT)!.personalData
  const answers = forms.flatMap(({ name, questions }) => (name?.startsWith('Sobre') ? questions : []))
  expect(answers).toEqual([
    { question: '¿Tienes dolor?', answer: 'En la rodilla' },
    { question: '¿Fumas?', answer: 'Solo los domingos' },
  ])
})
