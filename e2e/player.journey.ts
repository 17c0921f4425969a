import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import type { SimpleItem } from '../src/both/contract/workouts'
import { removingPosts } from '../server/areas/groups/feed'
import { CLIENT } from '../server/demo/core'
import { db, transaction } from '../server/store/store'
import { startSystem } from './system'

const system = startSystem()
/** Longer than the longest pause between two attempts to reconnect. */
const AFTER_RECONNECT = { timeout: 40_000 }

const findOpenWorkout = (name = 'Pierna A') =>
  db.CalEvents.findOne({ clientId: CLIENT, type: 'workout', completed: false, 'workout.name': name })!
const nextWorkout = () => {
  const midnight = new Date(new Date().setHours(0, 0, 0, 0))
  const planned = { clientId: CLIENT, title: 'Torso y core', completed: false, date: { $gte: midnight } }
  return db.CalEvents.find(planned, { sort: { date: 1 } })[0]!
}
const stored = (id: string) => db.CalEvents.findOne(id)!
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const type = (page: Page, field: string, value: string) => page.getByLabel(field, { exact: true }).fill(value)

/** Waits until the code for training is loaded, which the page fetches once it is idle. */
const waitForPlayer = (page: Page) =>
  page.waitForFunction(() => {
    const loaded = performance.getEntriesByType('resource').map(({ name }) => name)
    return ['player', 'cardioView', 'videoSessionView'].every(part =>
      loaded.some(name => name.includes(`/${part}-`) && name.endsWith('.js')),
    )
  })

it('a client trains without a connection and reloads the page, and no number is lost', async () => {
  const { _id } = findOpenWorkout()
  const page = await system.visit(`/entrenamiento?event=${_id}`, { as: 'client', phone: true })
  await press(page, 'Empezar a entrenar')
  const title = page.getByRole('heading', { level: 2 })
  await expect.poll(() => title.evaluate(element => element === document.activeElement)).toBe(true)
  await type(page, 'Reps, Serie 1, Sentadilla con barra', '8')
  await type(page, 'Peso, Serie 1, Sentadilla con barra', '62,5')
  await type(page, 'Peso, Ronda 2, Zancadas', '12')
  await page.getByRole('button', { name: 'Hecho', exact: true }).first().click()

  await page.reload()
  const weight = page.getByLabel('Peso, Serie 1, Sentadilla con barra')
  await weight.waitFor()
  expect(await weight.inputValue()).toBe('62,5')

  await press(page, 'Terminar el entrenamiento')
  await page.getByRole('dialog').getByText('7', { exact: true }).click()
  await type(page, 'Comentarios', 'Con ganas de más')
  await page.setInputFiles('.picker input', 'public/img/wallPaper1.jpg')
  // Simulates a proxy that answers with an error while the server is still starting.
  let isRefused = false
  await page.route('**/upload/**', route => {
    if (isRefused) return route.continue()
    isRefused = true
    return route.fulfill({ status: 502 })
  })
  await page.locator('#finishNow:not([aria-busy="true"])').waitFor()
  await system.stopServerDuring(async () => {
    await page.locator('#finishNow').click()
    await page.getByText('Guardado en este dispositivo').waitFor()
    await page.waitForURL('**/inicio')
    const card = page.locator('article', { hasText: 'Pierna A' }).first()
    await card.getByRole('button', { name: 'No enviar' }).first().waitFor()
  })
  await expect.poll(() => stored(_id).workout?.images, AFTER_RECONNECT).toHaveLength(1)
  expect(stored(_id)).toMatchObject({
    completed: true,
    workout: { resultGeneral: { rpe: '7', comments: 'Con ganas de más', compliance: 39 } },
  })
  expect(stored(_id).workout!.exercises[1]).toMatchObject({
    result: { sets: [{ reps: '8', weight: '62.5' }, {}, {}] },
  })
})

it.each([
  ['professional', 'Dejar lo suyo', { reps: '10', weight: '90' }],
  ['professional', 'Guardar lo mío', { reps: '11', weight: '99' }],
  ['client', 'Guardar lo mío', { reps: '11', weight: '99' }],
] as const)(
  'a %s enters a result that somebody else has saved meanwhile, and selects "%s"',
  async (as, answer, expected) => {
    const { _id } = findOpenWorkout()
    const isClient = as === 'client'
    const path = isClient ? `/entrenamiento?event=${_id}` : `/clientes/${CLIENT}/entrenamiento/${_id}`
    const page = await system.visit(path, { as, phone: isClient })
    if (isClient) await press(page, 'Empezar a entrenar')
    await type(page, 'Reps, Serie 1, Sentadilla con barra', '11')
    await type(page, 'Peso, Serie 1, Sentadilla con barra', '99')
    const [theirs, second] = [
      { reps: '10', weight: '90' },
      { reps: '9', weight: '90' },
    ]
    const squats = () => stored(_id).workout!.exercises.find(({ type }) => type === 'simple') as SimpleItem
    transaction(() =>
      db.CalEvents.change(_id, event => {
        const item = event.workout!.exercises.find(({ type }) => type === 'simple') as SimpleItem
        Object.assign(item, { status: 'completed', result: { sets: [theirs, second] } })
        Object.assign(event, { completed: true, completedByProfessional: isClient })
      }),
    )
    const shown = page.getByLabel('Reps, Serie 2, Sentadilla con barra')
    await expect.poll(() => shown.inputValue()).toBe(second.reps)
    await press(page, isClient ? 'Guardar' : 'Siguiente')
    await page.locator('#finishNow').click()
    const question = page.getByRole('alertdialog')
    await question.getByText('Ahora pone: 10 x 90').waitFor()
    await question.getByRole('button', { name: answer }).click()
    await page.getByRole('alertdialog').waitFor({ state: 'detached' })
    await expect.poll(() => squats().result!.sets.slice(0, 2)).toEqual([expected, second])
  },
)

it('a client does a workout from a group post, and has to choose who sees the result', async () => {
  const page = await system.visit('/entrenamiento?post=samplePostWorkout', { as: 'client', phone: true })
  await page.getByText('Reto de primavera').waitFor()
  const ofPost = { clientId: CLIENT, calEventCommunityOrigin: 'samplePostWorkout' }
  expect(db.CalEvents.count(ofPost)).toBe(0)
  await press(page, 'Empezar a entrenar')
  await type(page, 'Reps, Serie 2, Peso muerto rumano', '10')
  await page.waitForURL(/event=/)
  await page.reload()
  await press(page, 'Terminar el entrenamiento')
  await page.locator('#finishNow').click()
  await page.getByText('Elige con quién compartes el resultado.').waitFor()
  await page.getByLabel(/Compartir el resultado/).selectOption('Con todo el grupo')
  await page.setInputFiles('.picker input', 'public/img/wallPaper1.jpg')
  await press(page, 'Quitar')
  await system.refuse('setWorkoutResults', 'Ahora no se puede')
  await page.locator('#finishNow').click()
  await page.getByText('Ahora no se puede').waitFor()
  const readTime = async () =>
    60 * Number(await page.locator('#timeMinute').inputValue()) +
    Number(await page.locator('#timeSecond').inputValue())
  const firstTime = await readTime()
  await press(page, 'Cancelar')
  await page.waitForTimeout(1000)
  await press(page, 'Terminar el entrenamiento')
  expect(await readTime(), 'the time continues after the dialog was closed').toBeGreaterThan(firstTime)
  await page.locator('#finishNow').click()
  await page.waitForURL('**/mis-grupos/sampleGroupAll')
  const done = { completed: true, shareWithGroup: true, workout: { images: [] } }
  expect(db.CalEvents.find(ofPost)).toMatchObject([done])
})

it('a client does a workout from a group post offline, and the result is shared later', async () => {
  const ofPost = { clientId: CLIENT, calEventCommunityOrigin: 'samplePostWorkout' }
  const formerIds = db.CalEvents.find(ofPost).map(({ _id }) => _id)
  transaction(() => formerIds.forEach(_id => db.CalEvents.remove(_id)))
  const page = await system.visit('/mis-grupos/sampleGroupAll', { as: 'client', phone: true })
  const post = page.locator('article', { hasText: 'Peso muerto rumano' }).last()
  await post.waitFor()
  await waitForPlayer(page)
  await system.stopServerDuring(async () => {
    await post.locator('.seeWorkout').click()
    await press(page, 'Empezar a entrenar')
    await type(page, 'Reps, Serie 2, Peso muerto rumano', '10')
    await press(page, 'Terminar el entrenamiento')
    await page.getByLabel(/Compartir el resultado/).selectOption('Con todo el grupo')
    await page.setInputFiles('.picker input', 'public/img/wallPaper1.jpg')
    await page.locator('#finishNow').click()
    await page.getByText('Guardado en este dispositivo').waitFor()
  })
  await expect.poll(() => db.CalEvents.findOne(ofPost)?.workout?.images, AFTER_RECONNECT).toHaveLength(1)
  expect(db.CalEvents.find(ofPost)).toMatchObject([{ completed: true, shareWithGroup: true }])
})

it('a client begins a workout in a group post offline, and continues it from the calendar', async () => {
  const post = db.CalEventsCommunity.findOne('samplePostWorkout')!
  const page = await system.visit(`/entrenamiento?post=${post._id}`, { as: 'client', phone: true })
  await page.getByText('Reto de primavera').waitFor()
  await page.context().setOffline(true)
  await press(page, 'Empezar a entrenar')
  await type(page, 'Reps, Serie 2, Peso muerto rumano', '10')
  await page.context().setOffline(false)
  const { _id, ...planned } = nextWorkout()
  const workout = { ...post.workout!, name: 'Del grupo' }
  const event = { ...planned, title: workout.name, workout, calEventCommunityOrigin: post._id }
  transaction(() => db.CalEvents.insert(event))
  await page.goto(system.address('/inicio'))
  await page.getByText(workout.name).first().click()
  await page.getByRole('alertdialog').getByText('Continuar', { exact: true }).click()
  expect(await page.getByLabel('Reps, Serie 2, Peso muerto rumano').inputValue()).toBe('10')
})

it('a client finishes a workout from a group post that was deleted meanwhile', async () => {
  const postId = 'samplePostProgram'
  const page = await system.visit(`/entrenamiento?post=${postId}`, { as: 'client', phone: true })
  await page.getByText('Reto de primavera').waitFor()
  await page.context().setOffline(true)
  await press(page, 'Empezar a entrenar')
  await type(page, 'Reps, Serie 2, Peso muerto rumano', '10')
  await removingPosts.run(postId, undefined, [postId])
  await page.context().setOffline(false)
  await page.reload()
  await press(page, 'Terminar el entrenamiento')
  await page.locator('#finishNow').click()
  await page.getByText('Tu entrenamiento está guardado.').waitFor()
  const own = db.CalEvents.findOne({ clientId: CLIENT, calEventCommunityOrigin: postId })!
  expect(own).toMatchObject({ completed: true, workout: { name: 'Pierna A' } })
  expect(own.workout!.exercises[2]).toMatchObject({ result: { sets: [{}, { reps: '10' }, {}] } })
})

it('a client leaves a workout, and can continue it or start again without its numbers', async () => {
  const { _id, title } = nextWorkout()
  const page = await system.visit(`/entrenamiento?event=${_id}`, { as: 'client', phone: true })
  const reps = page.getByLabel('Reps, Serie 1, Press de banca')
  await press(page, 'Empezar a entrenar')
  await reps.fill('6')
  await page.getByRole('button', { name: "60'' de descanso" }).click()
  await page.getByRole('button', { name: '00:00:5' }).waitFor()
  const leave = async () => {
    await press(page, 'Volver')
    await press(page, 'Salir')
    await page.waitForURL('**/inicio')
    await page.getByText(title).first().click()
  }

  const answer = (text: string) => page.getByRole('alertdialog').getByText(text, { exact: true }).click()
  await leave()
  await answer('Continuar')
  expect(await reps.inputValue()).toBe('6')
  await page.getByRole('button', { name: 'Seguir' }).waitFor()

  await press(page, 'Tiempo')
  await page.getByRole('dialog').waitFor()
  await page.goBack()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await leave()
  await answer('Empezar de cero')
  await press(page, 'Empezar a entrenar')
  expect(await reps.inputValue()).toBe('')
  expect(await page.getByRole('button', { name: 'Seguir' }).count()).toBe(0)
})

it('a client and a trainer complete workouts that only have a name and a description', async () => {
  const workout = { name: 'Clase de yoga', description: 'A las 9 en la sala 2', mode: 'standard' as const }
  const [own, recorded] = [0, 1].map(() => {
    const { _id, ...planned } = nextWorkout()
    const event = { ...planned, title: workout.name, workout: { ...workout, exercises: [] } }
    return transaction(() => db.CalEvents.insert(event))
  })
  const phone = await system.visit(`/entrenamiento?event=${own}`, { as: 'client', phone: true })
  await phone.getByText(workout.description).waitFor()
  await press(phone, 'Empezar a entrenar')
  await press(phone, 'Terminar el entrenamiento')
  await phone.locator('#finishNow').click()
  await phone.waitForURL('**/inicio')

  const page = await system.visit(`/clientes/${CLIENT}/entrenamiento/${recorded}`, { as: 'professional' })
  await press(page, 'Siguiente')
  await type(page, 'Comentarios', 'Muy concentrada')
  await page.locator('#finishNow').click()
  await page.waitForURL('**/planificacion')
  const done = { completed: true, workout: { resultGeneral: { compliance: 100 } } }
  expect([own, recorded].map(id => stored(id!))).toMatchObject([done, done])
})

it('a client leaves a stored result, and is asked only if it was changed', async () => {
  const { _id } = db.CalEvents.findOne({
    clientId: CLIENT,
    type: 'workout',
    completed: true,
    title: 'Torso y core',
  })!
  const address = `/entrenamiento?event=${_id}`
  const page = await system.visit(address, { as: 'client', phone: true })
  const reps = page.getByLabel('Reps, Serie 1, Press de banca')
  await reps.waitFor()
  await press(page, 'Volver')
  await page.waitForURL('**/inicio')

  await page.goto(system.address(address))
  await reps.fill('6')
  await press(page, 'Volver')
  await press(page, 'Salir')
  await page.waitForURL('**/inicio')
})

it('a trainer records a workout for a client, who adds the rest on a phone', async () => {
  const { _id } = db.CalEvents.findOne({
    clientId: CLIENT,
    type: 'workout',
    completed: false,
    title: 'Pierna A',
  })!
  const phone = await system.visit(`/entrenamiento?event=${_id}`, { as: 'client', phone: true })
  await press(phone, 'Empezar a entrenar')
  await type(phone, 'Peso, Serie 1, Peso muerto rumano', '60')

  const page = await system.visit(`/clientes/${CLIENT}/entrenamiento/${_id}`, { as: 'professional' })
  await type(page, 'Peso, Serie 3, Peso muerto rumano', '70')
  await press(page, 'Siguiente')
  await press(page, 'Volver')
  expect(await page.getByLabel('Peso, Serie 3, Peso muerto rumano').inputValue()).toBe('70')
  await press(page, 'Siguiente')
  await type(page, 'Comentarios', 'Buena técnica')
  await page.locator('#finishNow').click()
  await page.waitForURL('**/planificacion')
  await page.getByText('¡Perfecto!').waitFor()
  await page.getByRole('dialog').getByText('Buena técnica').waitFor()
  expect(stored(_id)).toMatchObject({ completed: true, completedByProfessional: true })
  const [message] = db.Messages.find({ 'to._id': CLIENT }, { sort: { createdAt: -1 }, limit: 1 })
  expect(message!.content).toContain('Buena técnica')

  const byTrainer = phone.getByLabel('Peso, Serie 3, Peso muerto rumano')
  await expect.poll(() => byTrainer.inputValue()).toBe('70')
  await press(phone, 'Guardar')
  await phone.locator('#finishNow').click()
  await phone.waitForURL('**/inicio')
  expect(stored(_id).workout).toMatchObject({ resultGeneral: { comments: 'Buena técnica' } })
  const deadlift = stored(_id).workout!.exercises.find(
    item => 'exerciseId' in item && /Deadlift/.test(item.exerciseId),
  )
  expect(deadlift).toMatchObject({ result: { sets: [{ weight: '60' }, {}, { weight: '70' }] } })
})

it('a client completes cardio offline and closes the page, and the next page sends the result', async () => {
  const { _id } = db.CalEvents.findOne({ clientId: CLIENT, type: 'cardio', completed: false })!
  const address = `/cardio?event=${_id}`
  const page = await system.visit(address, { as: 'client', phone: true })
  await type(page, 'Distancia (km)', '5,2')
  await system.stopServerDuring(async () => {
    await page.locator('#saveResult').click()
    await page.getByText('Guardado en este dispositivo').waitFor()
    await page.goto('about:blank')
  })
  await page.goto(system.address('/ajustes-cliente'))
  await expect.poll(() => stored(_id).completed, AFTER_RECONNECT).toBe(true)
  expect(stored(_id)).toMatchObject({ completed: true, resultCardio: { target: { distance: '5.2' } } })
})

it('a client opens the first workout and the first cardio of the day offline, and sees no error', async () => {
  const { _id, day: _day, workout: _workout, ...planned } = nextWorkout()
  const date = new Date(new Date().setHours(12, 0, 0, 0))
  const run = { ...planned, type: 'cardio' as const, title: 'Correr por el parque', date }
  transaction(() => db.CalEvents.insert(run))
  const page = await system.visit('/inicio', { as: 'client', phone: true })
  const card = page.getByRole('button', { name: run.title }).first()
  await card.waitFor()
  await waitForPlayer(page)
  await page.context().setOffline(true)
  await card.click()
  await type(page, 'Distancia (km)', '5')
  await page.locator('#saveResult').click()
  await page.waitForURL('**/inicio')
  await page.getByRole('button', { name: planned.title }).first().click()
  await page.locator('.run-items').waitFor()
  await page.waitForTimeout(500)
  expect(await page.getByText('no se puede abrir').count()).toBe(0)
})

it('a client rests between two sets, and the page fits a narrow phone', async () => {
  const page = await system.visit(`/entrenamiento?event=${findOpenWorkout()._id}`, {
    as: 'client',
    phone: true,
  })
  await page.setViewportSize({ width: 320, height: 640 })
  await press(page, 'Empezar a entrenar')
  await page
    .getByRole('button', { name: /de descanso$/ })
    .first()
    .click()
  await page.getByRole('button', { name: 'Pausa' }).waitFor()
  expect(await page.evaluate(() => document.scrollingElement!.scrollWidth)).toBe(320)
})

it('a client corrects a result that was not sent yet, and keeps the correction when the first one is sent', async () => {
  const { _id, title } = nextWorkout()
  const page = await system.visit('/inicio', { as: 'client', phone: true })
  await page.getByText(title).first().click()
  await press(page, 'Empezar a entrenar')
  const reps = page.getByLabel(/^Reps, Serie 1/).first()
  const finish = async (button = 'Terminar el entrenamiento') => {
    await press(page, button)
    await page.locator('#finishNow').click()
    await page.waitForURL('**/inicio')
  }
  const firstReps = () => JSON.stringify(stored(_id).workout).match(/"reps":"(.*?)"/)?.[1]
  await reps.fill('8')
  await press(page, 'Terminar el entrenamiento')
  await page.setInputFiles('.picker input', 'public/img/wallPaper1.jpg')
  await page.locator('#photoImg').waitFor()
  await press(page, 'Cancelar')
  await page.context().setOffline(true)
  await finish()
  await page.getByRole('button', { name: title }).first().click()
  await page.getByText('Esperando conexión').first().waitFor()
  await reps.fill('')
  await press(page, 'Guardar')
  await press(page, 'Quitar')
  await press(page, 'Cancelar')
  await page.context().setOffline(false)
  await expect.poll(firstReps, AFTER_RECONNECT).toBe('8')
  await page.getByText('Esperando conexión').waitFor({ state: 'hidden' })
  expect(await reps.inputValue()).toBe('')
  await finish('Guardar')
  await expect.poll(firstReps).toBe('')
  expect(stored(_id).workout!.images, 'the removed photo was not sent').toEqual([])
})

it('a trainer adds an exercise while a client types a number, and the whole number stays with its exercise', async () => {
  const { _id } = findOpenWorkout()
  const page = await system.visit(`/entrenamiento?event=${_id}`, { as: 'client', phone: true })
  await press(page, 'Empezar a entrenar')
  const weight = page.getByLabel('Peso, Serie 1, Peso muerto rumano')
  await weight.pressSequentially('6')
  transaction(() =>
    db.CalEvents.change(_id, ({ workout }) => {
      const squats = workout!.exercises.find(({ type }) => type === 'simple') as SimpleItem
      workout!.exercises.unshift({ ...squats, exerciseId: `${squats.exerciseId}_1` })
    }),
  )
  await page.getByLabel('Peso, Serie 1, Sentadilla con barra').nth(1).waitFor()
  await page.keyboard.type('0')
  expect(await weight.inputValue()).toBe('60')
})
