import { afterAll, beforeAll, expect, it } from 'vitest'
import type { ExerciseContent } from '@/both/contract/exercises'
import type { Workout, WorkoutItem } from '@/both/contract/workouts'
import { now, setNow } from '../../time/clock'
import { PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const exercise = (language: string, name: string, tags: string[] = []): ExerciseContent => ({
  name: { [language]: name, default: name },
  description: { [language]: '', default: '' },
  tags: { [language]: tags, default: tags },
  url: false,
  images: false,
})
const tagsOfferedToOwner = () => db.Professionals.findOne(PROFESSIONAL)!.exerciseTags
const handedIn = (_id: string) => db.ItemsToValidate.findOne(_id)!.handedInAt
const requireApproval = (validateContent: boolean) =>
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, owner =>
      Object.assign(owner.preferences!.colab!, { validateContent }),
    ),
  )

it('finds exercises by words and tags, with or without those of the platform', async () => {
  const { owner } = server
  const names = async (
    ...[search, shared, tags, andOr, language]: [string, boolean, string[], 'or' | 'and', 'es' | 'en']
  ) => {
    const end = await owner.subscribe('allExercises', 3, search, shared, tags, andOr, language)
    const found = owner.documents('Exercises').map(({ name }) => name[language])
    end()
    return [owner.counts.allExercisesCount, ...found]
  }
  expect(await names('agarre PRESS', false, [], 'or', 'es')).toEqual([1, 'Press de banca con agarre cerrado'])
  expect(await names('pausa sentadilla', false, [], 'or', 'es')).toEqual([0])
  expect(await names('pausa sentadilla', true, [], 'or', 'es')).toEqual([1, 'Sentadilla con pausa'])
  expect(await names('plank', false, [], 'or', 'es')).toEqual([0])
  expect(await names('plank', false, ['Core'], 'and', 'en')).toEqual([
    3,
    'Plank',
    'Plank shoulder tap',
    'Side plank',
  ])
  const [either] = await names('', false, ['pecho', 'barra'], 'or', 'es')
  const [both] = await names('', false, ['pecho', 'barra'], 'and', 'es')
  expect(either).toBeGreaterThan(both as number)
})

it('keeps other languages, changes by other users and tags in use when an exercise is edited', async () => {
  const { owner } = server
  const { _id } = await owner.call('addExercisePrivate', exercise('es', 'Sentadilla zambullida', ['aqua']))
  expect(tagsOfferedToOwner()).toContain('aqua')
  const shown = exercise('en', 'Sentadilla zambullida', ['aqua'])
  await owner.call('updateExercise', { ...shown, url: 'https://vimeo.com/1' }, _id, [], shown)
  await owner.call('updateExercise', exercise('en', 'Diving squat', ['wet']), _id, ['wet', 'aqua'], shown)
  expect(db.Exercises.findOne(_id)).toMatchObject({
    name: { es: 'Sentadilla zambullida', en: 'Diving squat', default: 'Sentadilla zambullida' },
    tags: { es: ['aqua'], en: ['wet'] },
    url: 'https://vimeo.com/1',
    owner: PROFESSIONAL,
  })
  const change = (changes: Partial<ExerciseContent>) =>
    codeOf(owner.call('updateExercise', { ...shown, ...changes }, _id, [], shown))
  expect(await change({ name: { en: 'My squat', default: 'My squat' } })).toBe('changedMeanwhile')
  expect(await change({ url: 'https://vimeo.com/2' })).toBe('changedMeanwhile')
  await owner.call('removeExercise', _id)
  expect(tagsOfferedToOwner()).not.toContain('aqua')
})

it('refuses texts without a default for other languages', async () => {
  const { collaborator } = server
  const whole = exercise('es', 'Remo')
  for (const tags of [{}, { es: ['espalda'] }])
    expect(await codeOf(collaborator.askAnything('addExercisePrivate', [{ ...whole, tags }]))).toBe(
      'badInput',
    )
})

it('lets only the author and the owner change an exercise, and nobody those of the platform', async () => {
  const { owner, collaborator, stranger } = server
  requireApproval(false)
  const { _id } = await collaborator.call('addExercisePrivate', exercise('es', 'De Diego'))
  const platforms = db.Exercises.findOne({ public: true })!._id
  const change = (who: typeof owner, id: string) => codeOf(who.call('removeExercise', id))
  expect(await change(collaborator, 'sampleExerciseSquat')).toBe('notAllowed')
  expect(await change(owner, platforms)).toBe('notAllowed')
  expect(await change(stranger, _id)).toBe('notFound')
  expect(await change(owner, _id)).toBe('done')
})

it('lists the workouts that contain an exercise, and marks the exercise there when it is deleted', async () => {
  const { owner } = server
  const { _id } = await owner.call('addExercisePrivate', exercise('es', 'Muy usado'))
  const simple = (exerciseId: string) => ({
    type: 'simple' as const,
    exerciseId,
    name_provisional: '',
    sets: 3,
    target: '',
    rest: '0',
    notes: '',
  })
  const member = { supersetName_provisional: '', supersetTarget: '', supersetRest: '0' }
  const exercises: WorkoutItem[] = [
    simple('another'),
    simple(`${_id}_1`),
    {
      type: 'superset',
      exerciseId: 'superset1',
      rounds: 3,
      supersetExercises: [{ ...member, supersetExerciseId: `${_id}_0` }],
    },
  ]
  const workoutId = transaction(() => db.Workouts.insert({ name: 'Con él', exercises, team: PROFESSIONAL }))
  expect(await owner.call('checklWorkoutsByExerciseId', _id)).toEqual(['Con él'])

  const waiting = { _id: workoutId, type: 'workouts', name: 'Con él', exercises, team: PROFESSIONAL }
  transaction(() => db.ItemsToValidate.insert(waiting as never))

  const marksIn = (workout: unknown) =>
    (workout as Workout).exercises.map(item =>
      item.type === 'superset' ? item.supersetExercises[0]!.removed : item.type === 'simple' && item.removed,
    )
  const marks = () => marksIn(db.Workouts.findOne(workoutId))
  await owner.call('removeExercise', _id)
  expect(marks()).toEqual([undefined, true, true])
  expect(marksIn(db.ItemsToValidate.findOne(workoutId))).toEqual(marks())
})

it('keeps the approved version until the owner approves the latest change', async () => {
  const { owner, collaborator } = server
  const nameOf = (id: string) => (db.Exercises.findOne(id)?.name as { es: string } | undefined)?.es
  requireApproval(false)
  const { _id } = await collaborator.call('addExercisePrivate', exercise('es', 'Aprobado'))
  requireApproval(true)
  const change = (before: string, name: string) =>
    collaborator.call('updateExercise', exercise('es', name), _id, [], exercise('es', before))

  expect(await change('Aprobado', 'Cambiado')).toEqual({ _id, waits: true })
  expect(nameOf(_id)).toBe('Aprobado')
  expect(await codeOf(collaborator.call('validateExercise', _id))).toBe('notAllowed')
  await owner.call('removeItemToValidate', _id)
  expect([nameOf(_id), db.ItemsToValidate.findOne(_id)]).toEqual(['Aprobado', undefined])

  await change('Aprobado', 'Otra vez')
  const read = handedIn(_id)
  setNow(new Date(now().getTime() + 60_000))
  await change('Otra vez', 'Sin leer')
  expect(db.ItemsToValidate.findOne(_id)!.replaces).toBe(true)
  for (const version of [read, null]) {
    expect(await codeOf(owner.call('validateExercise', _id, version))).toBe('handedInAgain')
  }
  expect(nameOf(_id)).toBe('Aprobado')

  const readNow = handedIn(_id)
  setNow(new Date(now().getTime() + 60_000))
  await owner.call(
    'updateExerciseToValidate',
    exercise('es', 'Corregido'),
    _id,
    [],
    exercise('es', 'Sin leer'),
  )
  await owner.call('validateExercise', _id, readNow)
  setNow(null)
  expect([nameOf(_id), db.ItemsToValidate.findOne(_id)]).toEqual(['Corregido', undefined])
  expect(db.Exercises.findOne(_id)).not.toHaveProperty('handedInAt')

  const added = await collaborator.call('addExercisePrivate', exercise('es', 'Nuevo', ['recién']))
  expect([added.waits, nameOf(added._id)]).toEqual([true, undefined])
  expect(db.ItemsToValidate.findOne(added._id)!.replaces).toBe(false)
  // `undefined` stands for `versionRead`, which pages of older versions of the application do not send.
  await owner.call('validateExercise', added._id, undefined as never)
  expect([nameOf(added._id), tagsOfferedToOwner()]).toEqual(['Nuevo', expect.arrayContaining(['recién'])])
  requireApproval(false)
})

it('returns the history of an exercise, also within supersets and by an id with a suffix', async () => {
  const { client, owner } = server
  const squats = await client.call('getExerciseHistory', 'sampleExerciseSquat_2')
  expect(squats[0]).toMatchObject({ calEventTitle: 'Pierna A', exerciseTarget: '8-10' })
  const times = squats.map(({ calEventDate }) => calEventDate.getTime())
  expect(times).toEqual([...times].sort((one, other) => other - one))
  const [lunges] = await owner.call('getExerciseHistory', 'sampleExerciseLunge', 'sampleClient01')
  expect(lunges).toMatchObject({ exerciseSets: 3, exerciseTarget: '12 por pierna' })
})
