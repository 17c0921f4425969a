import type { Exercise } from '@/both/contract/exercises'
import type { SimpleItem, Workout, WorkoutCopy, WorkoutItem } from '@/both/contract/workouts'
import { exerciseOf } from '@/both/workoutItems'
import { db, transaction } from '../store/store'
import { LEGS, STRETCH, UPPER } from './calendars'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

const BY_OWNER = { owner: PROFESSIONAL, ownerName: 'Laura Moreno Gil', team: PROFESSIONAL, public: false }
const BY_MEMBER = { ...BY_OWNER, owner: COLLABORATORS[0]!, ownerName: 'Diego Navarro' }
const BY_PLATFORM = { owner: 'senvara', ownerName: 'Senvara', public: true }

const TARGETS = ['12,10,8,6', '8-12', '5 al 85% 1RM', '15', '40 s', '']

const itemOf = ({ _id, name, url, images, thumbnailUrl }: Exercise, at: number): SimpleItem => ({
  type: 'simple',
  exerciseId: _id,
  name_provisional: typeof name === 'string' ? name : name.default!,
  url_provisional: url,
  images_provisional: images,
  ...(thumbnailUrl && { thumbnailUrl }),
  sets: 3 + (at % 2),
  target: TARGETS[at % TARGETS.length]!,
  rest: ['60', '90', '0', '120'][at % 4]!,
  notes: at % 5 === 0 ? 'Controla la bajada: tres segundos.' : '',
  status: 'pending',
})

const superset = ([one, other]: SimpleItem[], at: number): WorkoutItem => ({
  type: 'superset',
  exerciseId: `superset${at + 100}`,
  rounds: 3,
  status: 'pending',
  supersetExercises: [one!, other!].map((item, place) => ({
    supersetExerciseId: `${item.exerciseId}_${place}`,
    supersetName_provisional: item.name_provisional,
    supersetUrl_provisional: item.url_provisional,
    supersetImages_provisional: item.images_provisional,
    supersetTarget: item.target,
    supersetRest: place ? '60' : '0',
    supersetNotes: item.notes,
  })),
})

const block = (titleBlock: string): WorkoutItem => ({
  type: 'block',
  blockId: `block${titleBlock.length}${titleBlock.charCodeAt(0)}`,
  titleBlock,
})

/** The workouts of the library. `tag` selects the exercises, and `length` is their number. */
const WORKOUTS: [name: string, tag: string, length: number, description: string][] = [
  ['Pierna B', 'piernas', 6, 'Segundo día de pierna de la semana, con menos peso y más repeticiones.'],
  ['Empuje', 'pecho', 6, 'Pecho, hombro y tríceps.\nDeja dos repeticiones en reserva en cada serie.'],
  ['Tirón', 'espalda', 6, 'Espalda y bíceps.'],
  ['Glúteo en casa', 'glúteos', 5, 'Solo hace falta una goma y una esterilla.'],
  ['Core en quince minutos', 'core', 5, 'Para terminar cualquier entrenamiento.'],
  ['Hombros', 'hombros', 5, 'Empieza siempre por la movilidad.'],
  [
    'Sin material: para viajes, hoteles y días en que el gimnasio está cerrado',
    'peso corporal',
    8,
    'Sirve cualquier sitio donde quepa una esterilla.',
  ],
  ['Fuerza con barra', 'barra', 5, 'Descansa lo que necesites entre series.'],
  ['Mancuernas', 'mancuernas', 7, 'Todo el cuerpo con un solo par.'],
  ['Circuito metabólico', 'peso corporal', 10, 'Sin pausa entre ejercicios.'],
  ['Máquinas para empezar', 'máquina', 8, 'El primer mes en el gimnasio.'],
  ['Movilidad de la mañana', 'movilidad', 2, 'Diez minutos, sin prisa.'],
]

/** Returns the items of a workout. Some workouts are plain lists, others have headings, supersets and rests. */
const exercisesOf = (tag: string, length: number, at: number): WorkoutItem[] => {
  const items = db.Exercises.find({ team: PROFESSIONAL })
    .filter(({ tags }) => tags?.es?.includes(tag))
    .slice(0, length)
    .map(itemOf)
  if (at % 3 || items.length < 4) return items
  return [
    block('Calentamiento'),
    items[0]!,
    { type: 'rest', exerciseId: `rest${at}`, rest: '90', status: 'pending' },
    block('Parte principal'),
    ...items.slice(3),
    superset(items.slice(1, 3), at),
  ]
}

const storedWorkout = (copy: WorkoutCopy, age: number, author: object = BY_OWNER) =>
  ({
    ...copy,
    ...author,
    removed: false,
    createdAt: daysFromNow(-age),
    updatedAt: daysFromNow(-Math.floor(age / 2)),
  }) as Workout

const mediaOf = (id: string) => {
  const { url, images } = db.Exercises.findOne(exerciseOf(id))!
  return { url, images }
}

/** Copies videos and pictures from the exercises to all workout items in `part`, at any depth. */
const copyMedia = (part: object) => {
  if ('name_provisional' in part && 'exerciseId' in part) {
    const { url, images } = mediaOf(part.exerciseId as string)
    Object.assign(part, { url_provisional: url, images_provisional: images })
  }
  if ('supersetExerciseId' in part) {
    const { url, images } = mediaOf(part.supersetExerciseId as string)
    Object.assign(part, { supersetUrl_provisional: url, supersetImages_provisional: images })
  }
  for (const inner of Object.values(part)) if (inner && typeof inner === 'object') copyMedia(inner as object)
}

/**
 * Copies videos and pictures from the exercises to the workouts. Call this function after the exercises have got their
 * pictures.
 */
export const addWorkoutMedia = () =>
  transaction(() => {
    for (const { _id } of db.Workouts.find()) db.Workouts.change(_id, copyMedia)
    for (const { _id } of db.ItemsToValidate.find({ type: 'workouts' }))
      db.ItemsToValidate.change(_id, copyMedia)
    for (const { _id } of db.CalEvents.find({ type: 'workout' })) db.CalEvents.change(_id, copyMedia)
    for (const { _id } of db.Programs.find()) db.Programs.change(_id, copyMedia)
  })

/**
 * Writes the workouts that the calendars use, a dozen more workouts, a workout that the platform shares, an empty
 * workout, and a workout that waits for approval.
 */
export function writeWorkouts() {
  ;[LEGS, UPPER, STRETCH].forEach((workout, at) => db.Workouts.insert(storedWorkout(workout, 150 + at)))
  WORKOUTS.forEach(([name, tag, length, description], at) => {
    const exercises = exercisesOf(tag, length, at)
    const mode = at % 6 === 4 ? 'simple' : 'standard'
    const author = at % 5 === 4 ? BY_MEMBER : BY_OWNER
    const workout = { _id: `sampleWorkout${at + 1}`, name, description, mode, exercises } as const
    db.Workouts.insert(storedWorkout(workout, 10 * at + 3, author))
  })
  const [first, , third] = WORKOUTS.map(([, tag, length]) => exercisesOf(tag, length, 1))
  const shared = { name: 'Test de condición física', description: 'Repítelo cada tres meses.' }
  db.Workouts.insert(
    storedWorkout({ _id: 'sampleWorkoutShared', ...shared, exercises: third! }, 400, BY_PLATFORM),
  )
  const empty = { _id: 'sampleWorkoutEmpty', name: 'Ideas', description: 'Por completar.', exercises: [] }
  db.Workouts.insert(storedWorkout(empty, 1))
  const waiting = { name: 'Pierna para corredores', description: 'Dos días por semana, lejos de las series.' }
  db.ItemsToValidate.insert({
    ...storedWorkout({ _id: 'sampleWaitingWorkout', ...waiting, exercises: first! }, 2, BY_MEMBER),
    type: 'workouts',
    validated: false,
    handedInAt: daysFromNow(-2),
    replaces: false,
  })
}
