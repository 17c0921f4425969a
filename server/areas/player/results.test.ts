import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SimpleItem, WorkoutItem } from '@/both/contract/workouts'
import { copy } from '@/both/frozen'
import { completeStart, removeOwnResults, applyResults } from '@/both/workoutResults'
import { CLIENT, clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const TIME = { hours: '0', minutes: '45', seconds: '10' }
const RESULT = { comments: 'Bien', rpe: '7', time: TIME }
const openWorkout = (of = CLIENT) =>
  db.CalEvents.findOne({ clientId: of, type: 'workout', 'workout.name': 'Pierna A', completed: false })!
/** The argument `start` for a workout that has no result yet. */
const NEW = { exercises: [], resultGeneral: {}, images: [] }
const sets = [{ reps: '8', weight: '22.5' }]
const REMOVED = { removed: true, completed: false }
const train = (items: readonly WorkoutItem[]) =>
  copy(items).map(item =>
    item.type === 'simple' ? { ...item, status: 'completed' as const, result: { sets } } : item,
  )

it('stores a result in a workout that the trainer has changed in the meantime, and calculates its compliance', async () => {
  const { client, owner } = server
  const { _id, workout } = openWorkout()
  const recorded = train(workout!.exercises)
  transaction(() =>
    db.CalEvents.change(_id, ({ workout }) => {
      workout!.exercises = workout!.exercises.filter(
        item => !('exerciseId' in item) || item.exerciseId !== 'sampleExerciseDeadlift',
      )
      ;(workout!.exercises[1] as SimpleItem).target = '5'
    }),
  )
  await client.call(
    'setWorkoutResults',
    _id,
    recorded,
    RESULT,
    ['photoOfSomebodyElse'],
    false,
    undefined,
    NEW,
  )
  const stored = db.CalEvents.findOne(_id)!
  expect(stored).toMatchObject({
    completed: true,
    workout: { images: [], resultGeneral: { ...RESULT, compliance: 67 } },
  })
  expect(stored).not.toHaveProperty('completedByProfessional')
  expect(stored.workout!.exercises[1]).toMatchObject({ target: '5', status: 'completed', result: { sets } })
  expect(stored.workout!.exercises.at(-1)).toMatchObject({
    exerciseId: 'sampleExerciseDeadlift',
    result: { sets },
  })

  await owner.call('setWorkoutResults', _id, recorded, RESULT, [], undefined, true, NEW)
  expect(db.CalEvents.findOne(_id)).toMatchObject({ completedByProfessional: true })
})

it('saves the result of a workout whose stored exercises have missing or wrong fields', async () => {
  const { client } = server
  const { _id, workout } = openWorkout()
  const [squats] = workout!.exercises.filter(({ type }) => type === 'simple') as [SimpleItem]
  const { notes: _notes, ...older } = { ...squats, rest: 90 }
  transaction(() =>
    db.CalEvents.change(_id, event => (event.workout!.exercises = [null, older] as unknown as WorkoutItem[])),
  )
  const read = db.CalEvents.findOne(_id)!.workout!.exercises
  expect(read).toEqual([{ ...squats, rest: '90', notes: '' }])
  // The page sends the exercises as they are stored, with missing and wrong fields.
  const recorded = train([older as unknown as SimpleItem])
  const save = () => client.call('setWorkoutResults', _id, recorded, RESULT, [], false, undefined, NEW)
  expect(await codeOf(save())).toBe('done')
  expect(db.CalEvents.findOne(_id)!.workout!.exercises).toMatchObject([{ rest: '90', result: { sets } }])
  transaction(() => db.CalEvents.change(_id, event => Object.assign(event, { workout, completed: false })))
})

it('merges the results that the client and the trainer have entered on two devices', async () => {
  const { client, owner } = server
  const { _id, workout } = openWorkout()
  const { exercises } = workout!
  const squats = exercises[1] as SimpleItem
  /** Returns the arguments that a device sends if it has loaded the workout before any result was entered. */
  const resultOf = (
    sets: { reps?: string }[],
    comments: string,
    start: { comments?: string },
    minutes = '45',
  ) => {
    const own = [{ ...squats, status: undefined, result: { sets } }]
    // The device has measured the time. Nobody has entered it.
    const time = { ...TIME, minutes }
    const startVersion = {
      exercises: removeOwnResults(exercises, own),
      resultGeneral: { time, ...start },
      images: [],
    }
    const general = { comments, time }
    return [
      applyResults(exercises, own),
      general,
      [] as string[],
      undefined,
      undefined,
      startVersion,
    ] as const
  }
  const stored = () => {
    const { exercises, resultGeneral } = db.CalEvents.findOne(_id)!.workout!
    const { result } = exercises[1] as SimpleItem
    return [resultGeneral!.comments, resultGeneral!.time!.minutes, ...result!.sets.map(({ reps }) => reps)]
  }
  await owner.call('setWorkoutResults', _id, ...resultOf([{ reps: '8' }], 'Espalda recta', {}))
  await client.call('setWorkoutResults', _id, ...resultOf([{}, { reps: '7' }], '', { comments: '' }, '3'))
  expect(stored()).toEqual(['Espalda recta', '45', '8', '7'])

  // The response to the client's first call was lost, so the device sends the same `start` again. A deleted value ('')
  // is a change, too.
  await client.call('setWorkoutResults', _id, ...resultOf([{}, { reps: '' }], 'Bien', {}))
  expect(stored()).toEqual(['Bien', '45', '8', ''])
})

it('refuses a value of the trainer if the client has entered another one since, but never one of the client', async () => {
  const { client, owner } = server
  const { _id, workout } = openWorkout()
  const { exercises } = workout!
  const squats = exercises[1] as SimpleItem
  const resultOf = (reps: string, seen?: readonly WorkoutItem[]) => {
    const stored = db.CalEvents.findOne(_id)!.workout!.exercises
    const own = [{ ...squats, status: undefined, result: { sets: [{ reps }] } }]
    const start = seen ? completeStart(removeOwnResults(stored, own), seen) : removeOwnResults(stored, own)
    const startVersion = { exercises: start, resultGeneral: {}, images: [] }
    return [
      _id,
      applyResults(stored, own),
      RESULT,
      [] as string[],
      undefined,
      undefined,
      startVersion,
    ] as const
  }
  const stored = () => (db.CalEvents.findOne(_id)!.workout!.exercises[1] as SimpleItem).result!.sets[0]!.reps
  const late = resultOf('11', exercises)
  await client.call('setWorkoutResults', ...resultOf('10'))
  expect(await codeOf(owner.call('setWorkoutResults', ...late))).toBe('changedMeanwhile')
  expect(await codeOf(owner.call('setWorkoutResults', ...resultOf('11', exercises)))).toBe('changedMeanwhile')
  expect(stored()).toBe('10')
  // After this error, the page shows the client's value to the trainer, who then replaces the value.
  await owner.call('setWorkoutResults', ...resultOf('11', db.CalEvents.findOne(_id)!.workout!.exercises))
  expect(stored()).toBe('11')
  await client.call('setWorkoutResults', ...late)
  await client.call('setWorkoutResults', ...resultOf('9', exercises))
  expect(stored()).toBe('9')
})

it('merges cardio results from two devices', async () => {
  const { _id } = db.CalEvents.findOne({ clientId: CLIENT, type: 'cardio', completed: false })!
  const sendResult = (distance: string, rpe: string, start: object) =>
    server.client.call('setResults', _id, { target: { distance }, rpe }, false, { resultCardio: start })
  await sendResult('5', '', { rpe: '' })
  await sendResult('', '7', { target: { distance: '' } })
  expect(db.CalEvents.findOne(_id)!.resultCardio).toMatchObject({ target: { distance: '5' }, rpe: '7' })
})

it('sends the comment of a result to the chat once and within the limit of messages, if the business wants that', async () => {
  const { client, owner } = server
  const carers = COLLABORATORS.slice(0, 2)
  const wantsComments = (calEventFeedBackMsg: boolean) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, ({ preferences }) =>
        Object.assign(preferences!.chat!, { calEventFeedBackMsg }),
      ),
    )
  transaction(() =>
    db.Clients.change(CLIENT, ({ subscriptionData }) => {
      subscriptionData.collaboratorId = carers
      subscriptionData.configChat = { numLimitChat: 2, msgPendingSend: 1 }
    }),
  )
  const { _id: cardio } = db.CalEvents.findOne({ clientId: CLIENT, type: 'cardio', completed: false })!
  const rate = (comments: string) =>
    client.call('setResults', cardio, { comments, rpe: '5' }, false, { resultCardio: {} })
  const messagesFrom = (from: string) =>
    db.Messages.find({ 'from._id': from, content: /Uf/ }).map(({ to, content }) => [to._id, content])

  wantsComments(false)
  await rate('Uf, nada')
  expect(messagesFrom(CLIENT)).toEqual([])
  wantsComments(true)
  for (const comments of ['Uf', 'Uf', '  ', 'Uf, otra vez']) await rate(comments)
  expect(db.CalEvents.findOne(cardio)!.resultCardio!.comments).toBe('Uf, otra vez')
  const content = expect.stringMatching(/^Cardio hecho: ".+": \n "Uf"$/)
  expect(messagesFrom(CLIENT)).toEqual(carers.map(carer => [carer, content]))

  const { _id: workout, title } = openWorkout()
  await owner.call('setWorkoutResults', workout, [], { ...RESULT, comments: 'Uf' }, [], undefined, true, NEW)
  const byTrainer = expect.stringContaining(`Tu entrenador ha anotado "${title}" del `)
  expect(messagesFrom(PROFESSIONAL)).toEqual([[CLIENT, byTrainer]])
  const lighter = { ...RESULT, comments: 'Uf', rpe: '3' }
  await owner.call('setWorkoutResults', workout, [], lighter, [], undefined, true, NEW)
  expect(messagesFrom(PROFESSIONAL)).toHaveLength(1)
})

it('accepts results only from the client and their trainers, and only for events that can have one', async () => {
  const { client, collaborator, stranger } = server
  const others = openWorkout(clientId(2))
  const own = openWorkout()
  const save = (who: typeof client, id: string) =>
    codeOf(who.call('setWorkoutResults', id, [], RESULT, [], undefined, undefined, NEW))
  expect(await save(client, others._id)).toBe('notFound')
  expect(await save(stranger, own._id)).toBe('notFound')
  expect(await save(collaborator, others._id)).toBe('notFound')
  const body = db.CalEvents.findOne({ clientId: CLIENT, type: 'bodyStats' })!
  expect(await save(client, body._id)).toBe('notAllowed')
  expect(await codeOf(client.call('setResults', own._id, {}, false, { resultCardio: {} }))).toBe('notAllowed')

  // The event was removed from the calendar during the training.
  for (const who of [collaborator, client]) {
    transaction(() => db.CalEvents.change(own._id, event => Object.assign(event, REMOVED)))
    expect(await save(stranger, own._id)).toBe('notFound')
    expect(await save(who, own._id)).toBe('done')
    expect(db.CalEvents.findOne(own._id)).toMatchObject({ completed: true, removed: false })
  }
})

it('removes the new version of a task when the client completes the version that it has replaced', async () => {
  const replaced = openWorkout()
  const ofProgram = { idClientProgram: 'renewed', day: '2031-03-03' }
  transaction(() => {
    db.CalEvents.change(replaced._id, event => Object.assign(event, ofProgram, { removed: true }))
    db.CalEvents.insert({ ...replaced, ...ofProgram, _id: 'newVersion' })
    db.CalEvents.insert({ ...replaced, ...ofProgram, _id: 'nextDay', day: '2031-03-04' })
  })
  await server.client.call('setWorkoutResults', replaced._id, [], RESULT, [], undefined, undefined, NEW)
  const left = () =>
    db.CalEvents.find({ idClientProgram: 'renewed', removed: { $ne: true } }).map(event => [
      event._id,
      event.completed,
    ])
  expect(left()).toEqual([
    [replaced._id, true],
    ['nextDay', false],
  ])

  // The new version of the task has another name and another day.
  transaction(() => {
    db.CalEvents.change(replaced._id, event =>
      Object.assign(event, { removed: true, completed: false, formerTask: 'task' }),
    )
    db.CalEvents.change('nextDay', event =>
      Object.assign(event, { title: 'Piernas', programTask: { id: 'task', date: event.date } }),
    )
  })
  await server.client.call('setWorkoutResults', replaced._id, [], RESULT, [], undefined, undefined, NEW)
  expect(left()).toEqual([[replaced._id, true]])
})

it('refuses a result for a future session', async () => {
  const { client } = server
  const session = db.CalEvents.findOne({ clientId: CLIENT, type: 'liveSession', completed: false })!
  const begins = (date: Date) =>
    transaction(() => db.CalEvents.change(session._id, event => void (event.date = date)))
  const save = () => codeOf(client.call('setResults', session._id, { rpe: '5' }, false, { resultCardio: {} }))
  begins(new Date(Date.now() + 60_000))
  expect(await save()).toBe('sessionToCome')
  begins(new Date(Date.now() - 60_000))
  expect(await save()).toBe('done')
})

it('delivers the exercises of a workout, also those that wait for approval, but none of another business', async () => {
  const { client } = server
  const { _id, workout } = openWorkout()
  const exercise = db.Exercises.findOne('sampleExerciseSquat')!
  transaction(() => {
    db.Exercises.insert({ ...exercise, _id: 'foreignExercise', team: 'strangerProfessional' })
    const waits = { _id: 'waitingExercise', type: 'exercises', validated: false } as const
    db.ItemsToValidate.insert({ ...exercise, ...waits })
  })
  const named = ['foreignExercise', 'waitingExercise'].map(
    exerciseId => ({ ...workout!.exercises[1]!, exerciseId, result: { sets } }) as SimpleItem,
  )
  await client.call('setWorkoutResults', _id, named, RESULT, [], undefined, undefined, NEW)
  const end = await client.subscribe('exercisesClientByCalEventId', _id)
  const shown = client.documents('Exercises').map(({ _id }) => _id)
  end()
  expect(shown).toEqual(expect.arrayContaining(['sampleExerciseLunge', 'waitingExercise']))
  expect(shown).not.toContain('foreignExercise')
})

it('adds a post of a group to the calendar of a member only once', async () => {
  const { client } = server
  const take = (calEventCommunityOrigin: string) =>
    client.call('addEventToClient', {
      clientId: CLIENT,
      type: 'workout',
      title: 'Anything',
      date: new Date(),
      calEventCommunityOrigin,
    })
  const [first, second] = [await take('samplePostWorkout'), await take('samplePostWorkout')]
  expect(second).toBe(first)
  expect(db.CalEvents.findOne(first)).toMatchObject({
    title: 'Pierna A',
    communityOriginName: 'Reto de primavera',
    clientPublications: true,
    completed: false,
  })
  expect(await codeOf(take('samplePostOfOthers'))).toBe('notFound')

  await client.subscribe('calEventsCommunityById', 'samplePostWorkout')
  expect(client.documents('Exercises').map(({ _id }) => _id)).toContain('sampleExerciseLunge')
  await client.subscribe('calEventsCommunityById', 'samplePostOfOthers')
  expect(client.documents('CalEventsCommunity')).toHaveLength(1)
})
