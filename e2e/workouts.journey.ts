import { expect, it } from 'vitest'
import { db, transaction } from '../server/store/store'
import { answer } from './questions'
import { startSystem } from './system'

const { visit, refuse } = startSystem()

it('a trainer builds a workout on a phone, continues it after a reload, and saves it', async () => {
  const page = await visit('/biblioteca/entrenamientos', { as: 'professional', phone: true })
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().click()
  const rows = page.locator('.edited-item')

  await press('Nuevo entrenamiento')
  await page.getByRole('radio', { name: /Completa/ }).click()
  await page.getByLabel('Nombre').fill('Pierna para el viaje')
  for (const [at, exercise] of ['zancadas', 'plancha', 'prensa de piernas'].entries()) {
    await press('Añadir ejercicios')
    await page.getByPlaceholder('Buscar un ejercicio').fill(exercise)
    await page.getByRole('button', { name: new RegExp(`^Añadir ${exercise}$`, 'i') }).click()
    await expect.poll(() => rows.count()).toBe(at + 1)
  }
  await page.getByLabel('Objetivo').nth(1).fill('40 s')
  await press('Subir Prensa de piernas')
  for (const name of ['Zancadas', 'Plancha']) {
    await page.getByLabel(`Elegir ${name}`, { exact: true }).press(' ')
  }
  await press('Superserie')
  await expect.poll(() => rows.count()).toBe(2)

  // Drafts are saved after a pause in typing.
  await page.waitForTimeout(600)
  page.on('dialog', dialog => void dialog.accept())
  await page.reload()
  await page.getByText('¿Quieres seguir con «Pierna para el viaje»?').waitFor()
  await press('Continuar')
  await expect.poll(() => page.locator('.superset .target').nth(1).inputValue()).toBe('40 s')

  await press('Crear')
  await page.getByText('Escribe una descripción.').waitFor()
  await page.getByLabel('Descripción').fill('Sin máquinas.')
  await refuse('addWorkoutPrivate', 'Ahora no puede ser')
  await press('Crear')
  await page.getByText('Ahora no puede ser').waitFor()
  await press('Crear')
  await page.getByText('Ya está en tu biblioteca.').waitFor()
  await page.getByText('Pierna para el viaje').waitFor()
  await page.reload()
  await page.getByText('Pierna para el viaje').waitFor()
  expect(await page.getByText('¿Quieres seguir').count()).toBe(0)
})

it('a trainer is offered no draft that another window is writing or that was saved without a response', async () => {
  const page = await visit('/biblioteca/entrenamientos', { as: 'professional' })
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().click()
  let isCutOff = false
  await page.routeWebSocket(/socket$/, line => {
    const server = line.connectToServer()
    server.onMessage(message => void (isCutOff || line.send(message)))
  })
  page.on('dialog', dialog => void dialog.accept())
  await page.reload()
  await press('Nuevo entrenamiento')
  await page.getByRole('radio', { name: /Sencilla/ }).click()
  await page.getByLabel('Nombre').fill('En el parque')
  await page.getByLabel('Descripción').fill('Con bancos.')
  await page.waitForTimeout(600)

  const other = await page.context().newPage()
  await other.goto(page.url())
  await other.getByText('Core en quince minutos').waitFor()
  await other.waitForTimeout(500)
  expect(await other.getByText('¿Quieres seguir').count()).toBe(0)
  await other.close()

  isCutOff = true
  await press('Crear')
  await expect.poll(() => db.Workouts.count({ name: 'En el parque' })).toBe(1)
  isCutOff = false
  await page.reload()
  await page.getByText('En el parque').waitFor()
  await page.waitForTimeout(500)
  expect(await page.getByText('¿Quieres seguir').count()).toBe(0)
})

it('a team member submits a change of a workout, and the owner corrects and approves it', async () => {
  const page = await visit('/biblioteca/entrenamientos', { as: 'collaborator' })
  const open = (name: string) => page.getByRole('button', { name }).first().click()
  await open('Core en quince minutos')
  await page.getByText('Lo que guardes tendrá que aprobarse').waitFor()
  await page.getByLabel('Nombre').fill('Core en veinte minutos')
  await page.getByRole('button', { name: 'Guardar', exact: true }).click()
  await page.getByText('Se podrá usar en cuanto se apruebe.').waitFor()
  await page.getByText('Cambio pendiente').waitFor()
  await open('Core en quince minutos')
  await expect.poll(() => page.getByLabel('Nombre').inputValue()).toBe('Core en veinte minutos')

  const owner = await visit('/biblioteca/validar', { as: 'professional' })
  await owner.getByText('Core en veinte minutos').click()
  await owner.getByLabel('Descripción').fill('Con calma.')
  await owner.locator('#validateBtnModalWorkout').click()
  await answer(owner, 'Aprobar')
  await owner.getByText('El entrenamiento ya está en la biblioteca.').waitFor()
  expect(db.Workouts.findOne({ name: 'Core en veinte minutos' })).toMatchObject({ description: 'Con calma.' })
})

it('a trainer edits a client’s workout on all its open dates, and plans a new one', async () => {
  const page = await visit('/clientes/sampleClient01/planificacion', { as: 'professional' })
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().click()
  const planned = (name: string) =>
    db.CalEvents.find({ clientId: 'sampleClient01', 'workout.name': name }).map(({ completed }) => completed)
  const [last] = db.CalEvents.find({ 'workout.name': 'Torso y core' }, { sort: { date: -1 }, limit: 1 })
  transaction(() => db.CalEvents.insert({ ...last!, _id: 'second on its day' }))
  const before = planned('Torso y core')

  const open = { hasText: 'Torso y core', hasNot: page.locator('.done') }
  await page.locator('.client-entry', open).first().click()
  await press('Editar')
  await page.getByLabel('Nombre').fill('Torso con pausas')
  await page.locator('.addRest').click()
  await press('Guardar')
  const all = page.getByRole('button', { name: /^Los \d+$/ })
  const count = Number((await all.innerText()).slice('Los '.length))
  await all.click()
  await page.getByText('Todos esos entrenamientos están al día.').waitFor()
  const after = planned('Torso con pausas')
  expect(after).toHaveLength(count)
  expect(after).not.toContain(true)
  expect(after.length + planned('Torso y core').length).toBe(before.length)

  await page.reload()
  await press('Crear evento')
  await press('Crear uno nuevo')
  await page.getByRole('radio', { name: /Sencilla/ }).click()
  await page.getByLabel('Nombre').fill('Para el hotel')
  await page.getByLabel('Descripción').fill('Sin material.')
  await page.locator('aside .addBtnVideo').first().click()
  await press('Guardar')
  await page.getByText('El entrenamiento ya está en el calendario del cliente.').waitFor()
  expect(planned('Para el hotel')).toEqual([false])
  expect(db.Workouts.findOne({ name: 'Para el hotel' })).toBeUndefined()
})
