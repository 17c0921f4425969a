/** Sample workouts, and the tasks of the first three sample clients for some past and future weeks. */
import type { CalEvent } from '@/both/contract/calEvents'
import type { WorkoutCopy } from '@/both/contract/workouts'
import { db } from '../store/store'
import { clientId, COLLABORATORS, daysFromNow, plannedIn, PROFESSIONAL } from './core'

type Planned = Omit<CalEvent, '_id' | 'clientId' | 'professionalId' | 'date' | 'completed'>

const item = (exerciseId: string, name: string, target: string, rest = '60', notes = '') => ({
  type: 'simple' as const,
  exerciseId,
  name_provisional: name,
  url_provisional: false as const,
  images_provisional: false as const,
  sets: 3,
  target,
  rest,
  notes,
  status: 'pending' as const,
})

export const LEGS: WorkoutCopy = {
  _id: 'sampleWorkoutLegs',
  name: 'Pierna A',
  description: 'Calienta cinco minutos en la bicicleta antes de empezar.',
  mode: 'standard',
  exercises: [
    { type: 'block', blockId: 'warmUp', titleBlock: 'Parte principal' },
    item(
      'sampleExerciseSquat',
      'Sentadilla con barra',
      '8-10',
      '120',
      'Baja hasta que el muslo quede paralelo.',
    ),
    item('sampleExerciseDeadlift', 'Peso muerto rumano', '10'),
    { type: 'rest', exerciseId: 'rest4711', rest: '120', status: 'pending' },
    {
      type: 'superset',
      exerciseId: 'superset815',
      rounds: 3,
      status: 'pending',
      supersetExercises: [
        {
          supersetExerciseId: 'sampleExerciseLunge_0',
          supersetName_provisional: 'Zancadas',
          supersetUrl_provisional: false,
          supersetImages_provisional: false,
          supersetTarget: '12 por pierna',
          supersetRest: '0',
          supersetNotes: '',
        },
        {
          supersetExerciseId: 'sampleExercisePlank_1',
          supersetName_provisional: 'Plancha',
          supersetUrl_provisional: false,
          supersetImages_provisional: false,
          supersetTarget: '40 s',
          supersetRest: '60',
          supersetNotes: '',
        },
      ],
    },
  ],
}
export const UPPER: WorkoutCopy = {
  _id: 'sampleWorkoutUpper',
  name: 'Torso y core',
  description: 'Deja siempre una repetición en reserva.',
  mode: 'standard',
  exercises: [
    item('sampleExerciseBench', 'Press de banca', '6-8', '120'),
    item('sampleExerciseRow', 'Remo con mancuerna', '10'),
    item('sampleExercisePlank', 'Plancha', '45 s', '30'),
  ],
}
export const STRETCH: WorkoutCopy = {
  _id: 'sampleWorkoutStretch',
  name: 'Movilidad de cinco minutos para días de mucha oficina',
  description: 'Entre reunión y reunión, sin cambiarte de ropa.',
  mode: 'simple',
  exercises: [
    item('sampleExerciseCat', 'Gato y camello', ''),
    item('sampleExerciseHip', 'Apertura de cadera', ''),
  ],
}

const workout = (copy: WorkoutCopy): Planned => ({ type: 'workout', title: copy.name, workout: copy })
/** The tasks of each day, from Monday on. */
const WEEK: Planned[][] = [
  [workout(LEGS)],
  [{ type: 'cardio', title: 'Correr', activity: 'Running', cardioText: '5 km a ritmo suave' }],
  [workout(UPPER)],
  [],
  [workout(LEGS), workout(STRETCH)],
  [{ type: 'cardio', title: 'Bicicleta', activity: 'Cycling', cardioText: '45 minutos' }],
  [{ type: 'bodyStats', title: 'Medidas' }],
]

/** Returns the result of a completed task. In workouts, the weights increase every week. */
export const done = (planned: Planned, week: number): Partial<CalEvent> => {
  const rpe = String(5 + (week % 4))
  if (planned.type === 'cardio') {
    const target = { distance: '5,2', calories: '380', time: { hours: '0', minutes: '31', seconds: '20' } }
    return { resultCardio: { target, comments: week % 2 ? 'Con mucho viento.' : '', rpe } }
  }
  if (planned.type !== 'workout') return {}
  const sets = (weight: number) =>
    [8, 8, 7].map(reps => ({ reps: String(reps), weight: String(weight + 2.5 * week) }))
  const exercises = planned.workout!.exercises.map((each, at) => {
    if (each.type === 'simple') {
      const missed = at === 2 && week === 1
      return {
        ...each,
        status: missed ? ('missed' as const) : ('completed' as const),
        result: { sets: sets(40) },
      }
    }
    if (each.type !== 'superset') return each
    const supersetExercises = each.supersetExercises.map(member => ({
      ...member,
      result: { sets: sets(10) },
    }))
    return { ...each, status: 'completed' as const, supersetExercises }
  })
  const resultGeneral = {
    comments: week === 2 ? 'La última serie costó.' : '',
    rpe,
    time: { hours: '0', minutes: '52', seconds: '10' },
    compliance: 100,
  }
  return { workout: { ...planned.workout!, exercises, resultGeneral } }
}

/** Writes a client's tasks for some past and future weeks. The share of completed tasks differs between clients. */
export function writeCalendar(client: number, weeks: { behind: number; toCome: number }) {
  const monday = -((daysFromNow(0).getDay() + 6) % 7)
  const [first, end] = [monday - 7 * weeks.behind, monday + 7 * weeks.toCome]
  for (let day = first; day < end; day++) {
    WEEK[(day - first) % 7]!.forEach((planned, at) => {
      const completed = day < 0 && (day + at) % (3 + 2 * (client % 3)) !== 0
      db.CalEvents.insert({
        _id: `sampleEvent${client + 1}_${day - first}_${at}`,
        clientId: clientId(client),
        professionalId: client === 1 ? COLLABORATORS[0]! : PROFESSIONAL,
        ...planned,
        ...(completed && done(planned, Math.floor((day - first) / 7))),
        ...plannedIn(day),
        completed: completed && planned.type !== 'bodyStats',
        removed: false,
        createdAt: daysFromNow(-30),
        updatedAt: daysFromNow(Math.min(day, 0)),
      })
    })
  }
}

export const writeCalendars = () =>
  [0, 1, 2].forEach(client => writeCalendar(client, { behind: 4, toCome: 4 }))
