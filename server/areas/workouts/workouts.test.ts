import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SimpleItem, WorkoutContent, WorkoutItem } from '@/both/contract/workouts'
import { copy } from '@/both/frozen'
import { idOfItem } from '@/both/workoutItems'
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
/** Returns a workout that the client has not completed, whatever day the sample data begins on. */
const planned = () =>
  db.CalEvents.findOne({ clientId: clientId(0), 'workout.name': 'Torso y core', completed: false })!
const requireApproval = (validateContent: boolean) =>
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, owner =>
      Object.assign(owner.preferences!.colab!, { validateContent }),
    ),
  )

it('saves only the edited fields, and keeps what others have changed in the meantime', async () => {
  const { owner } = server
  const original = contentOf('sampleWorkoutLegs')
  await owner.call('updateWorkout', { ...original, name: 'Pierna 1' }, 'sampleWorkoutLegs', original)
  const exercises = original.exercises.filter(({ type }) => type !== 'rest')
  await owner.call('updateWorkout', { ...original, exercises }, 'sampleWorkoutLegs', original)
  expect(stored('sampleWorkoutLegs')).toMatchObject({ name: 'Pierna 1', exercises, owner: PROFESSIONAL })
})

it('makes the user the owner of a copied workout, and protects the workouts of the platform and of colleagues', async () => {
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
  await collaborator.call('updateUserLanguage', 'en')
  const inEnglish = await collaborator.call('duplicateWorkout', again)
  expect(stored(inEnglish)!.name).toBe('Test de condición física - copy')
  await collaborator.call('updateUserLanguage', 'es')
  const outcomes = [
    owner.call('removeWorkout', 'sampleWorkoutShared'),
    collaborator.call('removeWorkout', 'sampleWorkoutUpper'),
    stranger.call('duplicateWorkout', 'sampleWorkoutUpper'),
    owner.call('removeWorkout', copied),
  ]
  expect(await Promise.all(outcomes.map(codeOf))).toEqual(['notAllowed', 'notAllowed', 'notFound', 'done'])
})

it('keeps the approved version in the library until the owner approves a change', async () => {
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

it('keeps the results of a workout whose exercises the trainer regroups, on one day or on all later ones', async () => {
  const { owner, client } = server
  const event = planned()
  const { title, date, workout } = event
  for (const _id of ['one', 'all']) {
    const name = `Torso de ${_id}`
    const plan = { _id, completed: false, workout: { ...workout!, name } }
    transaction(() => db.CalEvents.insert({ ...event, ...plan }))
    const start = { title, date, workout: copy(workout!) }
    const [press, row, plank] = start.workout.exercises as [SimpleItem, SimpleItem, SimpleItem]
    const series = (reps: string) => ({ status: 'completed' as const, result: { sets: [{ reps }] } })
    const time = { hours: '0', minutes: '40', seconds: '0' }
    const trained = [{ ...press, ...series('6') }, { ...row, ...series('10') }, plank]
    const NO_RESULT = { exercises: [], resultGeneral: {}, images: [] }
    const result = { comments: '', rpe: '7', time }
    await client.call('setWorkoutResults', _id, trained, result, [], undefined, undefined, NO_RESULT)

    const joined: WorkoutItem = {
      type: 'superset',
      exerciseId: 'superset1',
      rounds: 3,
      supersetExercises: [row, plank].map(item => ({
        supersetExerciseId: `${item.exerciseId}_1`,
        supersetName_provisional: item.name_provisional,
        supersetTarget: item.target,
        supersetRest: item.rest,
      })),
    }
    const edited = { ...start, title: 'Otro', workout: { ...start.workout, exercises: [joined] } }
    const ofAll = { _clientId: clientId(0), _workoutName: name, _date: date }
    await (_id === 'one'
      ? owner.call('updateEventToClient', edited, _id, start)
      : owner.call(
          'updateFutureEventToClient',
          { ...ofAll, _calEventUpdated: { ...edited, _id } },
          { title, workout: start.workout },
        ))
    const after = db.CalEvents.findOne(_id)!
    expect(after).toMatchObject({ title: 'Otro', completed: true, workout: { resultGeneral: { rpe: '7' } } })
    // An exercise that was moved into a superset keeps its results there.
    const members = [{ result: series('10').result }, {}]
    expect(after.workout!.exercises).toMatchObject([
      { exerciseId: 'superset1', supersetExercises: members },
      trained[0]!,
    ])
  }
})

it('applies an edit to later workouts, but keeps completed ones, other loads and new exercises', async () => {
  const { owner, stranger } = server
  const ofClient = { clientId: clientId(0), 'workout.name': 'Torso y core' }
  const all = db.CalEvents.find(ofClient, { sort: { date: 1 } })
  const [, opened, ...later] = all.filter(({ completed, date }) => !completed && date > new Date())
  const { _id, date, title, workout } = copy(opened!)
  const found = await owner.call('futureWorkoutEventToClient', clientId(0), 'Torso y core', date)
  expect(found.map(event => event._id)).toEqual([_id, ...later.map(event => event._id)])

  const namesake = 'namesake on the same day'
  const [first] = workout!.exercises as [SimpleItem]
  const [press, heavier] = [
    { ...first, exerciseId: 'press' },
    { ...first, target: '5 x 80 kg' },
  ]
  transaction(() => {
    db.CalEvents.change(_id, event => void event.workout!.exercises.push(press))
    db.CalEvents.change(later.at(-1)!._id, event => void event.workout!.exercises.splice(0, 1, heavier))
    db.CalEvents.insert({ ...opened!, _id: namesake, workout: { ...workout!, exercises: [press] } })
  })
  const edited = { _id, title: 'Torso', workout: { ...workout!, name: 'Torso', exercises: [first] } }
  const change = {
    _clientId: clientId(0),
    _workoutName: 'Torso y core',
    _date: date,
    _calEventUpdated: edited,
  }
  const start = { title, workout: workout! }
  // The call returns the number of changed workouts. The workout `namesake` only has the same name, and does not
  // change.
  expect(await owner.call('updateFutureEventToClient', change, start)).toBe(later.length + 1)
  const exercisesOf = (id: string) => db.CalEvents.findOne(id)!.workout!.exercises
  expect(exercisesOf(_id)).toMatchObject([first, press])
  expect(exercisesOf(later.at(-1)!._id)).toMatchObject([heavier])
  expect(exercisesOf(namesake)).toMatchObject([press])
  const changed = new Set([_id, ...later.map(event => event._id)])
  for (const event of all) {
    const after = db.CalEvents.findOne(event._id)!
    expect([after.title, after.date]).toEqual([changed.has(event._id) ? 'Torso' : 'Torso y core', event.date])
  }
  const again = { ...change, _calEventUpdated: { ...edited, title: 'Otro' } }
  expect(await codeOf(owner.call('updateFutureEventToClient', again, start))).toBe('changedMeanwhile')
  expect(await codeOf(stranger.call('updateFutureEventToClient', change, start))).toBe('notFound')
})

const loadsIn = (items: readonly WorkoutItem[]) =>
  items.flatMap(item => {
    if (item.type === 'superset') return item.supersetExercises.map(member => member.supersetTarget)
    return item.type === 'simple' ? item.target : []
  })
const joined = (items: readonly SimpleItem[]): WorkoutItem => ({
  type: 'superset',
  exerciseId: 'superset1',
  rounds: 3,
  supersetExercises: items.map(({ exerciseId, name_provisional, target, rest }) => ({
    supersetExerciseId: `${exerciseId}_1`,
    supersetName_provisional: name_provisional,
    supersetTarget: target,
    supersetRest: rest,
  })),
})

const replaced = ([item]: readonly SimpleItem[]): WorkoutItem => ({ ...item!, exerciseId: 'bike' })

/**
 * Plans a workout for several weeks, edits it in the first week and all later weeks, and returns the resulting
 * exercises.
 */
async function changeWeeks(
  name: string,
  weeks: WorkoutItem[][],
  exercises: WorkoutItem[],
  changed = weeks.length,
) {
  const event = planned()
  const events = weeks.map((items, week) => ({
    ...event,
    _id: `${name} ${week}`,
    day: `2031-03-1${week}`,
    completed: false,
    date: new Date(`2031-03-1${week}T12:00Z`),
    workout: { ...event.workout!, name, exercises: items },
  }))
  transaction(() => events.forEach(event => db.CalEvents.insert(event)))
  const [{ _id, title, date, day, workout }] = events as [(typeof events)[0]]
  const edited = { _id, title, workout: { ...workout, exercises } }
  const change = {
    _clientId: clientId(0),
    _workoutName: name,
    _date: date,
    _day: day,
    _calEventUpdated: edited,
  }
  expect(await server.owner.call('updateFutureEventToClient', change, { title, workout })).toBe(changed)
  return events.map(({ _id }) => db.CalEvents.findOne(_id)!.workout!.exercises)
}
/** Returns the first items of a workout for three weeks. Each week has its own loads. */
const plannedItems = (length: number) => {
  const { workout } = planned()
  const items = workout!.exercises.slice(0, length) as SimpleItem[]
  return [0, 1, 2].map(week => items.map(item => ({ ...item, sets: 3 + week, target: `4${week} kg` })))
}

it.each<[how: string, length: number, edit: (items: SimpleItem[]) => WorkoutItem, loads: string[][]]>([
  ['replaced', 2, replaced, [['40 kg'], ['40 kg'], ['40 kg']]],
  ['replaced (a single one)', 1, replaced, [['40 kg'], ['40 kg'], ['40 kg']]],
  ['joined in a superset', 2, joined, ['40 kg', '41 kg', '42 kg'].map(load => [load, load])],
])('applies an edit to later weeks if all exercises were %s', async (how, length, edit, loads) => {
  const weeks = plannedItems(length)
  const exercises = [edit(weeks[0]!)]
  const found = await changeWeeks(how, weeks, exercises)
  expect(found.map(items => items.map(idOfItem))).toEqual(weeks.map(() => exercises.map(idOfItem)))
  expect(found.map(loadsIn)).toEqual(loads)
})

it('keeps the supersets of later weeks, and adds no exercises that these do not have', async () => {
  const [first, second, third] = plannedItems(2) as [SimpleItem[], SimpleItem[], SimpleItem[]]
  const more = first.map(item => ({ ...item, sets: 6, notes: 'Lento' }))
  const weeks = [first, [joined(second)], third.slice(0, 1)]
  const [changed, ofJoined, ofShorter] = await changeWeeks('Series', weeks, more)
  expect(changed).toMatchObject(more)
  expect(ofJoined).toMatchObject([
    { type: 'superset', supersetExercises: more.map(() => ({ supersetNotes: 'Lento' })) },
  ])
  expect(ofShorter).toMatchObject([{ sets: 6, notes: 'Lento', target: '42 kg' }])
})

it('does not count weeks without the changed exercise', async () => {
  const [[press, row], ...later] = plannedItems(2) as [SimpleItem[], SimpleItem[], SimpleItem[]]
  const weeks = [[press!, row!], later[0], later[1].slice(0, 1)]
  const found = await changeWeeks('Sin remo', weeks, [press!, { ...row!, notes: 'Lento' }], 2)
  expect(found[2]).toMatchObject(weeks[2]!)
})
