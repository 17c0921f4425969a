import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { CLIENT, daysFromNow, PROFESSIONAL } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { connect, type TestClient } from '../server/testing'
import { answer } from './questions'
import { startSystem } from './system'

const system = startSystem()
const TYPED = 'Lo que he escrito'
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()

/** Connects as the owner without a browser, to change data while the page is open. */
const connectAsOwner = async () => {
  const owner = await connect(system.address(''))
  await owner.call('signIn', 'professional@example.com', system.password)
  return owner
}
const addRun = (owner: TestClient) => {
  const date = new Date()
  const planned = { type: 'cardio', title: 'Carrera suave', cardioText: 'Despacio', activity: 'run' } as const
  return owner.call('addEventToClient', {
    clientId: CLIENT,
    professionalId: 'sampleProfessional',
    day: date.toISOString().slice(0, 10),
    date,
    ...planned,
  })
}

/** Types into a field, deletes the edited item with `remove`, as a colleague would, and checks that the text stays. */
const typeWhileDeleting = async (page: Page, field: string, remove: () => Promise<unknown>) => {
  const typed = page.getByLabel(field).last()
  await typed.fill(TYPED)
  await remove()
  await page.getByText('ya no está disponible').waitFor()
  expect(await typed.inputValue()).toBe(TYPED)
}

it('a trainer edits a form, an offer, a plan group and a workout that a colleague deletes, and saves them as new', async () => {
  const owner = await connectAsOwner()
  const page = await system.visit('/biblioteca/formularios', { as: 'professional' })
  await page.getByText('Revisión del mes').click()
  const { _id: formId } = db.Forms.findOne({ name: 'Revisión del mes' })!
  await typeWhileDeleting(page, 'Nombre', () => owner.call('deleteForm', formId))
  await press(page, 'Guardar')
  await answer(page, 'Guardar como nuevo')
  await page.locator('#grid-forms').getByText(TYPED).waitFor()

  const { _id: offerId } = db.Appointments.findOne({ title: 'Valoración inicial' })!
  await page.goto(system.address(`/agenda/citas/crear?edit=${offerId}`))
  await typeWhileDeleting(page, 'Título', () => owner.call('deleteAppointment', { _id: offerId }))
  await press(page, 'Revisar')
  await press(page, 'Ofrecer estas horas')
  await answer(page, 'Guardar como nuevo')
  await page.locator('.offers').getByText(TYPED).waitFor()

  await page.goto(system.address('/biblioteca/grupos-de-planes'))
  await page.getByText('Definición').first().click()
  await typeWhileDeleting(page, 'Nombre del grupo', () =>
    owner.call('removeGroupPlan', 'sampleNutritionGroup'),
  )
  await press(page, 'Guardar')
  await answer(page, 'Guardar como nuevo')
  await expect.poll(() => db.GroupsPlanNutri.findOne({ name: TYPED })?.planes.length).toBe(2)

  const workout = { name: 'Cada semana', description: 'Suave', mode: 'standard' as const, exercises: [] }
  const planned = { clientId: CLIENT, type: 'workout', title: workout.name, date: new Date() } as const
  const eventId = await owner.call('addEventToClient', { ...planned, workout })
  await owner.call('addEventToClient', { ...planned, date: daysFromNow(7), workout })
  await page.goto(system.address(`/clientes/${CLIENT}/planificacion?event=${eventId}`))
  await press(page, 'Editar')
  await typeWhileDeleting(page, 'Nombre', () => owner.call('removeEventToClient', { _id: eventId }))
  await page.waitForTimeout(600)
  await page.goto(system.address(`/clientes/${CLIENT}/planificacion`))
  await press(page, 'Continuar')
  await press(page, 'Guardar')
  await answer(page, 'Guardar como nuevo')
  const { day } = db.CalEvents.findOne(eventId)!
  await expect.poll(() => db.CalEvents.findOne({ clientId: CLIENT, title: TYPED })?.day).toBe(day)
})

it('a trainer types into a task, a group and a recipe that a colleague deletes, and keeps the text', async () => {
  const owner = await connectAsOwner()
  const runId = await addRun(owner)
  const page = await system.visit(`/clientes/${CLIENT}/planificacion?event=${runId}`, { as: 'professional' })
  await press(page, 'Editar')
  await typeWhileDeleting(page, 'Objetivo', () => owner.call('removeEventToClient', { _id: runId }))

  const { _id: groupId, name } = db.CommunityGroups.findOne({ name: 'Reto de primavera' })!
  await page.goto(system.address('/clientes/grupos'))
  await page.locator('.groupCard', { hasText: name }).click()
  await page.locator('#infoGroupBtn').click()
  await page.locator('.editInfo').click()
  await typeWhileDeleting(page, 'Nombre del grupo', () => owner.call('removeCommunityGroup', groupId))

  const { _id: recipeId } = db.Recipes.findOne({ name: 'Bacalao con tomate' })!
  await page.goto(system.address('/biblioteca/recetas'))
  await page.getByText('Bacalao con tomate').click()
  await typeWhileDeleting(page, 'Nombre', () => owner.call('removeRecipe', recipeId))
})

it('a client enters the result of a task that the trainer deletes, and can still send it after a reload', async () => {
  const owner = await connectAsOwner()
  const runId = await addRun(owner)
  const page = await system.visit(`/cardio?event=${runId}`, { as: 'client', phone: true })
  await page.getByLabel('Comentarios').fill(TYPED)
  await owner.call('removeEventToClient', { _id: runId })
  await page.getByText('Tu entrenador lo ha quitado del calendario').waitFor()
  await page.reload()
  expect(await page.getByLabel('Comentarios').inputValue()).toBe(TYPED)
  await press(page, 'Guardar')
  await page.getByText('Tu resultado está guardado').waitFor()
  expect(db.CalEvents.findOne(runId)!.resultCardio!.comments).toBe(TYPED)
})

it.each([
  ['GroupsPlanNutri', 'grupos-de-planes', 'Grupos de planes'],
  ['Exercises', 'ejercicios', 'Ejercicios'],
  ['VideoSessions', 'videos', 'Vídeos'],
] as const)(
  'a collaborator keeps reading an item of %s that moves to the next page of the list, until it is deleted',
  async (kind, path, titleWhenDeleted) => {
    const sample = db[kind].findOne({ owner: PROFESSIONAL, public: { $ne: true }, removed: { $ne: true } })!
    const add = (text: string, createdAt: Date) =>
      transaction(() => {
        const name = kind === 'Exercises' ? { es: text } : text
        for (let at = 0; at < 30; at++)
          db[kind].insert({ ...structuredClone(sample), _id: `${text} ${at}`, name, createdAt } as never)
      })
    add('0 leído', new Date())
    const page = await system.visit(`/biblioteca/${path}`, { as: 'collaborator' })
    await page.getByText('0 leído').first().click()
    const dialog = page.getByRole('dialog', { name: '0 leído' })
    await dialog.waitFor()
    add('0 antes', new Date(Date.now() + 1000))
    await page.getByText('0 antes').first().waitFor()
    expect(await dialog.count()).toBe(1)
    transaction(() => {
      for (let at = 0; at < 30; at++) db[kind].remove(`0 leído ${at}`)
    })
    await page.getByRole('dialog', { name: titleWhenDeleted, exact: true }).waitFor()
  },
)
