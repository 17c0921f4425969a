import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SimpleItem, WorkoutContent } from '@/both/contract/workouts'
import { copy } from '@/both/frozen'
import { clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const stored = (id: string) => db.Workouts.findOne(id)
const contentOf = (id: string): WorkoutContent => {
  const { name, description, mode, exercises } = copy(stored(id)!)
  return { name, description, mode, exercises }
}
const requireApproval = (validateContent: boolean) =>
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, owner =>
      Object.assign(owner.preferences!.colab!, { validateContent }),
    ),
  )

it('changes what was edited, and leaves what others have changed meanwhile', async () => {
  const { owner } = server
  const begun = contentOf('sampleWorkoutLegs')
  await owner.call('updateWorkout', { ...begun, name: 'Pierna 1' }, 'sampleWorkoutLegs', begun)
  const exercises = begun.exercises.filter(({ type }) => type !== 'rest')
  await owner.call('updateWorkout', { ...begun, exercises }, 'sampleWorkoutLegs', begun)
  expect(stored('sampleWorkoutLegs')).toMatchObject({ name: 'Pierna 1', exercises, owner: PROFESSIONAL })
})

it('gives a copy to whoever makes it, also of what the platform shares, which stays as it is', async () => {
  const { owner, collaborator, stranger } = server
  const copied = await collaborator.call('duplicateWorkout', 'sampleWorkoutShared')
  expect(stored(copied)).toMatchObject({
    name: 'Test de condición física - copia',
    owner: COLLABORATORS[0],
    team: PROFESSIONAL,
    public: false,
  })
  const again = await collaborator.call('duplicateWorkout', copied)
  expect(stored(again)!.name).toBe('Test de condición física - copia 2')
  const outcomes = [
    owner.call('removeWorkout', 'sampleWorkoutShared'),
    collaborator.call('removeWorkout', 'sampleWorkoutUpper'),
    stranger.call('duplicateWorkout', 'sampleWorkoutUpper'),
    owner.call('removeWorkout', copied),
  ]
  expect(await Promise.all(outcomes.map(codeOf))).toEqual(['notAllowed', 'notAllowed', 'notFound', 'done'])
})

it('keeps the approved version in the library until the owner agrees to a change', async () => {
  const { owner, collaborator } = server
  const id = await collaborator.call('duplicateWorkout', 'sampleWorkoutUpper')
  requireApproval(true)
  const change = { ...contentOf(id), name: 'Cambiado' }
  expect(await collaborator.call('updateWorkout', change, id, contentOf(id))).toEqual({
    _id: id,
    waits: true,
  })
  expect(stored(id)!.name).toBe('Torso y core - copia')
  const approved = contentOf(id)
  await owner.call(
    'updateWorkout',
    { ...approved, name: 'Del propietario', description: 'Nueva' },
    id,
    approved,
  )
  expect(db.ItemsToValidate.findOne(id)).toMatchObject({ name: 'Cambiado', description: 'Nueva' })
  const waiting = { ...change, description: 'Nueva' }
  await owner.call('updateWorkoutToValidate', { ...waiting, name: 'Corregido' }, id, waiting)
  await owner.call('validateWorkout', id, db.ItemsToValidate.findOne(id)!.handedInAt)
  expect([stored(id)!.name, db.ItemsToValidate.findOne(id)]).toEqual(['Corregido', undefined])
  requireApproval(false)
})

it('changes the following days of a workout, and spares what is done', async () => {
  const { owner, stranger } = server
  const ofClient = { clientId: clientId(0), 'workout.name': 'Torso y core' }
  const all = db.CalEvents.find(ofClient, { sort: { date: 1 } })
  const [first, ...later] = all.filter(({ completed, date }) => !completed && date > new Date())
  const from = later[0]!.date
  const found = await owner.call('futureWorkoutEventToClient', clientId(0), 'Torso y core', from)
  expect(found.map(({ _id }) => _id)).toEqual(later.map(({ _id }) => _id))

  const workout = {
    ...copy(first!.workout!),
    name: 'Torso',
    exercises: first!.workout!.exercises.slice(0, 1),
  }
  const change = {
    _clientId: clientId(0),
    _workoutName: 'Torso y core',
    _date: from,
    _calEventUpdated: { title: 'Torso', workout: copy(workout) },
  }
  const heavier = later.at(-1)!._id
  transaction(() =>
    db.CalEvents.change(
      heavier,
      ({ workout }) => ((workout!.exercises[0] as SimpleItem).target = '5 x 80 kg'),
    ),
  )
  await owner.call('updateFutureEventToClient', change)
  expect(db.CalEvents.findOne(heavier)!.workout!.exercises).toMatchObject([{ target: '5 x 80 kg' }])
  for (const event of all) {
    const isChanged = later.some(({ _id }) => _id === event._id)
    const { title, date, workout: after } = db.CalEvents.findOne(event._id)!
    expect([title, after!.exercises.length, date]).toEqual(
      isChanged ? ['Torso', 1, event.date] : ['Torso y core', 3, event.date],
    )
  }
  expect(await codeOf(stranger.call('updateFutureEventToClient', change))).toBe('notFound')
})
