import { afterAll, beforeAll, expect, it } from 'vitest'
import type { CalEvent, NewCalEvent } from '@/both/contract/calEvents'
import type { WorkoutItem } from '@/both/contract/workouts'
import { daysAfter } from '@/both/days'
import { copy } from '@/both/frozen'
import { setNow } from '../../time/clock'
import { clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { runDueWork } from '../../work/dueWork'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer, type TestClient } from '../../testing'
import { atLocal, dayIn } from '../../time/timeZones'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const storedWorkout = (selector: object) =>
  db.CalEvents.findOne({ clientId: clientId(0), type: 'workout', 'workout.name': 'Pierna A', ...selector })!

it('keeps the results that the client has entered while the trainer was editing the event', async () => {
  const { owner } = server
  const open = storedWorkout({ completed: false })
  const original = copy(open)
  const edited = copy(open) as CalEvent
  edited.title = 'Pierna con notas'
  delete edited.workout!.description
  edited.workout!.exercises = edited.workout!.exercises.filter(({ type }) => type !== 'rest').reverse()

  // The client completes the workout while the trainer is editing it.
  const done = storedWorkout({ completed: true })
  const { workout, completed } = done
  transaction(() => db.CalEvents.change(open._id, draft => Object.assign(draft, { workout, completed })))

  await owner.call('updateEventToClient', edited, open._id, original)
  const after = db.CalEvents.findOne(open._id)!
  expect(after).toMatchObject({ title: 'Pierna con notas', completed: true, clientId: clientId(0) })
  expect(after.workout!.description).toBeUndefined()
  expect(after.workout!.resultGeneral).toEqual(workout!.resultGeneral)
  const results = (event: CalEvent) =>
    event.workout!.exercises.flatMap(item => (item.type === 'simple' ? [[item.exerciseId, item.result]] : []))
  expect(results(after)).toEqual(results(done).reverse())
})

it('lets clients add and remove only their own activities', async () => {
  const { client, owner } = server
  const activity = { clientId: clientId(0), title: 'Escalada', date: new Date(), payload: { effort: '7' } }
  const added = await client.call('addEventToClient', {
    ...activity,
    type: 'registerActivity',
    completed: false,
  })
  expect(db.CalEvents.findOne(added)).toMatchObject({ completed: true, removed: false, title: 'Escalada' })
  expect(db.RecentTasks.findOne({ calEventId: added })).toMatchObject({ title: 'Escalada' })
  expect(await codeOf(client.call('addEventToClient', { ...activity, type: 'cardio' }))).toBe('notAllowed')
  expect(
    await codeOf(
      client.call('addEventToClient', { ...activity, clientId: clientId(1), type: 'registerActivity' }),
    ),
  ).toBe('notFound')
  const planned = await owner.call('addEventToClient', { ...activity, type: 'cardio', activity: 'Otro' })
  expect(await codeOf(client.call('removeEventToClient', { _id: planned }))).toBe('notAllowed')
  await client.call('removeEventToClient', { _id: added })
  expect(db.RecentTasks.findOne({ calEventId: added }), 'trainers no longer see it').toBeUndefined()
  expect(await codeOf(owner.call('removeEventToClient', { _id: added }))).toBe('notFound')
})

it.each(['Pacific/Auckland', 'Europe/Madrid', 'America/Los_Angeles'])(
  'shows a client in %s the day that was planned in Madrid, even if the server does not know the time zone yet',
  async zone => {
    const { owner } = server
    const client = await server.connectAs('client@example.com')
    const userId = db.Clients.findOne(clientId(0))!.userId!
    const [day, before, after] = ['2031-03-03', '2031-03-02', '2031-03-04'] as const
    const midnight = (of: string) => atLocal(of, 0, zone)
    const content = { clientId: clientId(0), type: 'cardio', title: 'Correr', completed: false } as const
    const date = new Date('2031-03-03T11:00Z')
    const added = await owner.call('addEventToClient', { ...content, day, date })
    expect(db.CalEvents.findOne(added)).toMatchObject({ day, date })

    const shown = async (follow: () => Promise<() => void>) => {
      const end = await follow()
      const isThere = client.documents('CalEvents').some(({ _id }) => _id === added)
      end()
      return isThere
    }
    const atHome = (direction: 1 | -1, today: string) =>
      shown(() => client.subscribe('calEvents', userId, direction, midnight(today), 5, today))
    const toCome = [await atHome(1, before), await atHome(1, day), await atHome(1, after)]
    const past = [await atHome(-1, day), await atHome(-1, after)]
    expect({ toCome, past }).toEqual({ toCome: [true, true, false], past: [false, true] })
    const inMonth = () => client.subscribe('calEventsScheduleClient', '', midnight(day), midnight(after))
    expect(await shown(inMonth)).toBe(true)
    await owner.call('removeEventToClient', { _id: added })
  },
)

it('sends planned messages and forms at their time, even if it was changed', async () => {
  const { owner } = server
  const own = { clientId: clientId(0), title: 'Programado', completed: false }
  const tomorrow = new Date(Date.now() + 24 * 3600_000)
  const [form] = db.Forms.find({ owner: PROFESSIONAL })
  const add = (event: Partial<NewCalEvent> & Pick<NewCalEvent, 'type'>) =>
    owner.call('addEventToClient', { ...own, date: tomorrow, ...event })
  const [unchanged, moved, formEvent] = [
    await add({ type: 'programMsg', msgText: '¿Cómo han ido las agujetas?' }),
    await add({ type: 'programMsg', msgText: 'Más tarde' }),
    await add({ type: 'programForm', formId: form!._id }),
  ]
  const later = { ...db.CalEvents.findOne(moved)!, date: new Date(Date.now() + 72 * 3600_000) }
  await owner.call('updateEventToClient', later, moved, db.CalEvents.findOne(moved)!)

  setNow(new Date(Date.now() + 25 * 3600_000))
  runDueWork()
  setNow(null)
  const sent = db.Messages.find({ 'to._id': clientId(0) }).map(({ content }) => content)
  expect([sent.includes('¿Cómo han ido las agujetas?'), sent.includes('Más tarde')]).toEqual([true, false])
  expect(db.CalEvents.findOne(unchanged)!.completed).toBe(true)
  const tooLate = { ...db.CalEvents.findOne(unchanged)!, msgText: 'Otra cosa' }
  expect(await codeOf(owner.call('updateEventToClient', tooLate, unchanged, tooLate))).toBe('messageSent')
  expect(db.Clients.findOne(clientId(0))!.personalData.forms!.at(-1)).toMatchObject({
    id: formEvent,
    name: form!.name,
    formCompleted: false,
  })
  const questions = form!.questions.map(({ question }) => ({ question, answer: 'Sí' }))
  await server.client.call('sendCompletedForm', clientId(0), { id: formEvent, questions })
  expect(db.CalEvents.findOne(formEvent)!.completed).toBe(true)
})

it('sends a planned message from its last author, or from the owner if the author no longer looks after the client', async () => {
  const { owner, collaborator } = server
  const client = clientId(2)
  const assignTo = (...carers: string[]) =>
    transaction(() =>
      db.Clients.change(client, ({ subscriptionData }) => (subscriptionData.collaboratorId = carers)),
    )
  assignTo(COLLABORATORS[0]!)
  const message = { type: 'programMsg', title: 'Mensaje', clientId: client } as const
  const date = new Date(Date.now() + 24 * 3_600_000)
  const plan = (who: TestClient, msgText: string) =>
    who.call('addEventToClient', { ...message, date, msgText })
  const change = (_id: string, fields: object) => {
    const start = db.CalEvents.findOne(_id)!
    return collaborator.call('updateEventToClient', { ...start, ...fields }, _id, start)
  }
  const [moved, rewritten, spoken] = [
    await plan(owner, 'Movido'),
    await plan(owner, 'Antes'),
    await plan(owner, ''),
  ]
  await plan(collaborator, 'Suyo')
  await change(moved, { date: new Date(date.getTime() + 60_000) })
  await change(rewritten, { msgText: 'Después' })
  const { userId } = db.Professionals.findOne(COLLABORATORS[0]!)!
  transaction(() => db.VoiceNotes.insert({ _id: 'voiceNote', userId, meta: {}, versions: {} } as never))
  await change(spoken, { content: { type: 'audio', id: 'voiceNote', duration: '00:01' } })
  const sendersOn = (days: number) => {
    setNow(new Date(Date.now() + days * 24 * 3_600_000 + 120_000))
    runDueWork()
    setNow(null)
    const sent = db.Messages.find({
      'to._id': client,
      content: { $in: ['Movido', 'Después', 'voiceNote', 'Suyo', 'Tarde'] },
    })
    return Object.fromEntries(sent.map(({ content, from }) => [content, from._id]))
  }
  const [colleague] = COLLABORATORS
  const before = { Movido: PROFESSIONAL, Después: colleague, voiceNote: colleague, Suyo: colleague }
  expect(sendersOn(1)).toEqual(before)
  await collaborator.call('addEventToClient', {
    ...message,
    msgText: 'Tarde',
    date: new Date(date.getTime() + 24 * 3_600_000),
  })
  assignTo(COLLABORATORS[1]!)
  expect(sendersOn(2)).toEqual({ ...before, Tarde: PROFESSIONAL })
})

it('hides planned messages from clients until they are sent, and sends none to archived clients', async () => {
  const { owner, client } = server
  const date = new Date(Date.now() + 24 * 3600_000)
  const message = { type: 'programMsg', title: 'Mensaje', date, msgText: 'Sorpresa' } as const
  const _id = await owner.call('addEventToClient', { ...message, clientId: clientId(0) })
  const isShown = async () => {
    const end = await client.subscribe('calEventsScheduleClient')
    const found = client.documents('CalEvents').some(event => event._id === _id)
    end()
    return found
  }
  expect(await isShown()).toBe(false)

  const { _id: archivedClient } = db.Clients.findOne({ 'subscriptionData.archived': true })!
  const unsent = await owner.call('addEventToClient', { ...message, clientId: archivedClient })
  setNow(new Date(Date.now() + 25 * 3600_000))
  runDueWork()
  setNow(null)
  expect(await isShown()).toBe(true)
  expect(db.Messages.count({ 'to._id': archivedClient, content: 'Sorpresa' })).toBe(0)
  expect(db.CalEvents.findOne(unsent)!.completed).toBe(false)
})

it('asks the client only for the form that is planned now', async () => {
  const { owner } = server
  const [first, second] = db.Forms.find({ owner: PROFESSIONAL }).map(({ _id }) => _id)
  const formFields = { clientId: clientId(3), type: 'programForm', title: 'Formulario' } as const
  const _id = await owner.call('addEventToClient', { ...formFields, formId: first, date: new Date() })
  const toAnswer = () => {
    runDueWork()
    const { forms = [] } = db.Clients.findOne(clientId(3))!.personalData
    return forms.filter(({ id }) => id === _id).map(({ formId }) => formId)
  }
  const edit = (changes: Partial<NewCalEvent>) => {
    const start = db.CalEvents.findOne(_id)!
    return owner.call('updateEventToClient', { ...start, ...changes }, _id, start)
  }
  expect(toAnswer()).toEqual([first])
  await edit({ formId: second })
  expect(toAnswer()).toEqual([second])
  await edit({ date: new Date(Date.now() + 24 * 3600_000) })
  expect(toAnswer()).toEqual([])
  await edit({ date: new Date() })
  expect(toAnswer()).toEqual([second])
  await owner.call('removeEventToClient', { _id })
  expect(toAnswer()).toEqual([])
})

it('removes a series of meals from the calendar, except for completed days', async () => {
  const series = { repeatNutrition: 'sampleMealSeries', removed: { $ne: true } }
  const [first] = db.CalEventsNutrition.find(series, { sort: { date: 1 } })
  transaction(() => db.CalEventsNutrition.change(first!._id, event => (event.completed = true)))
  await server.owner.call('removeRepeatEventNutritionToClient', 'sampleMealSeries')
  expect(db.CalEventsNutrition.find(series).map(({ _id }) => _id)).toEqual([first!._id])
})

it('shows the members of a group a shared result, but no comments', async () => {
  const { client } = server
  const group = db.CommunityGroups.findOne()!
  const { _id: calEventCommunityGroup, owner } = group
  const [other] = db.Clients.find({ 'subscriptionData.professionalId': owner, _id: { $ne: clientId(0) } })
  const event = db.CalEvents.findOne({ clientId: clientId(1), type: 'workout', completed: true })!
  const isSimple = (item: WorkoutItem) => item.type === 'simple'
  const exercise = event.workout!.exercises.find(isSimple)!
  const posted = { ...event.workout!, exercises: [{ ...exercise, notes: 'Sin prisa' }] }
  const adapted = [...posted.exercises, { ...exercise, notes: 'Por tu embarazo, sin saltos' }]
  const seen = async (shareWithGroup: boolean, tags: typeof group.tags) => {
    const _id = `shared ${shareWithGroup} ${tags}`
    transaction(() => {
      db.CommunityGroups.change(calEventCommunityGroup, draft => (draft.tags = tags))
      const post = { ...db.CalEventsCommunity.findOne()!, _id: `post ${_id}`, workout: posted }
      db.CalEventsCommunity.insert(post)
      const resultGeneral = { comments: 'No se lo digas a nadie', rpe: 7 }
      const title = 'Pierna para embarazadas'
      const workout = { ...event.workout!, name: title, exercises: adapted, resultGeneral }
      const shared = {
        title,
        calEventCommunityGroup,
        calEventCommunityOrigin: post._id,
        shareWithGroup,
        resultCardio: { comments: 'Tampoco', rpe: 7 },
      }
      db.CalEvents.insert({ ...event, _id, clientId: other!._id, workout, ...shared })
    })
    const end = await client.subscribe('getCalWorkout', _id)
    const [shown] = client.documents('CalEvents').filter(document => document._id === _id)
    end()
    return shown
  }
  expect(await seen(true, 'all')).toMatchObject({
    title: event.title,
    workout: {
      name: event.workout!.name,
      resultGeneral: { rpe: 7 },
      exercises: [{ notes: 'Sin prisa' }, { notes: '' }],
    },
    resultCardio: { rpe: 7 },
  })
  expect(JSON.stringify(client.messages)).not.toMatch(/No se lo digas|Tampoco|Por tu embarazo|embarazadas/)
  expect(await seen(false, 'all')).toBeUndefined()
  expect(await seen(true, ['nobody has this tag'])).toBeUndefined()
})

it('keeps the planned day for a client in a distant time zone', async () => {
  const { client, owner } = server
  await client.call('registerActivityInApp', '', 'browser', '1', 'Pacific/Auckland', -780)
  const event = { clientId: clientId(0), type: 'cardio', title: 'Correr', completed: false } as const
  const dayInAuckland = (id: string) => dayIn('Pacific/Auckland', db.CalEvents.findOne(id)!.date)
  const added = await owner.call('addEventToClient', { ...event, date: new Date('2027-01-15T11:00Z') })
  expect(dayInAuckland(added)).toBe('2027-01-15')
  const moved = { ...copy(db.CalEvents.findOne(added)!), date: new Date('2027-01-18T11:00Z') }
  await owner.call('updateEventToClient', moved, added, db.CalEvents.findOne(added)!)
  expect(dayInAuckland(added)).toBe('2027-01-18')
})

it('plans a workout on each day of a year with one call, and refuses too much data at once', async () => {
  const planOf = async (length: number) => {
    const block = (index: number) =>
      ({ type: 'block', blockId: `${index}`, titleBlock: 'z'.repeat(1900) }) as const
    const exercises = Array.from({ length }, (_, index) => block(index))
    const workout = { name: 'Fuerza', description: '', mode: 'standard', exercises } as const
    const event = { clientId: clientId(0), type: 'workout', title: 'Fuerza', workout } as const
    const days = Array.from({ length: 366 }, (_, index) => daysAfter('2032-01-01', index))
    const onDays = days.map(day => ({ day, date: new Date(`${day}T11:00Z`) }))
    const code = await codeOf(server.owner.call('addEventsOnDays', [event], onDays))
    return [code, db.CalEvents.count({ clientId: clientId(0), date: { $gte: new Date('2032-01-01') } })]
  }
  expect(await planOf(80)).toEqual(['tooMuchNew', 0])
  expect(await planOf(10)).toEqual(['done', 366])
})
