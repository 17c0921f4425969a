import type { DayTask, Program } from '@/both/contract/programs'
import type { WorkoutCopy } from '@/both/contract/workouts'
import { addWeek, type ProgramWeek } from '@/both/programWeeks'
import { copyType } from '@/both/sessionTypeRules'
import { giveProgram } from '../areas/programs/assignments'
import { db } from '../store/store'
import { LEGS, STRETCH, UPPER } from './calendars'
import { clientId, COLLABORATORS, daysFromNow, plannedIn, PROFESSIONAL } from './core'
import { sessionTypeId } from './sessionTypes'

const workout = (copy: WorkoutCopy): DayTask => ({ type: 'workout', title: copy.name, workout: copy })
const run = (cardioText: string): DayTask => ({
  type: 'cardio',
  title: 'Correr',
  activity: 'Running',
  cardioText,
})
const message = (msgText: string, time = '9'): DayTask => ({
  type: 'programMsg',
  title: 'Mensaje programado',
  msgText,
  time,
})
const METRICS: DayTask = { type: 'bodyStats', title: 'Medidas corporales' }
const PHOTOS: DayTask = { type: 'bodyPhoto', title: 'Fotos de progreso' }
const HABITS: DayTask = {
  type: 'programForm',
  title: 'Formulario programado',
  formId: 'sampleFormHabits',
  time: '12',
}

const firstCall = (): DayTask => {
  const session = {
    title: 'Videollamada de bienvenida',
    details: 'Repasamos el plan y tus dudas.',
    owner: PROFESSIONAL,
    date: '18:30',
    duration: 30,
    ...({ sessionType: 'online', source: 'live', joinURL: 'https://meet.example.com/moreno' } as const),
    categorySession: copyType(db.SessionTypes.findOne(sessionTypeId(5))!),
  }
  return { type: 'liveSession', title: session.title, session }
}

/** Returns the tasks of a day of a program. The first day is 0, and the first day of the second week is 7. */
type TasksOfDay = (day: number) => DayTask[]
const weeksOf = (program: string, length: number, plan: TasksOfDay) => {
  let weeks: ProgramWeek<DayTask>[] = []
  for (let week = 0; week < length; week++) {
    const days = Array.from({ length: 7 }, (_, at) =>
      plan(7 * week + at).map((task, place) => ({
        ...task,
        id: `${program}${7 * week + at}_${place}`,
        updatedAt: daysFromNow(-30),
      })),
    )
    weeks = addWeek(weeks, days)
  }
  return weeks
}

const STRENGTH: TasksOfDay = day => {
  if (day === 27)
    return [{ type: 'nextProgramStart', title: 'Siguiente programa', cardioText: 'De 0 a 10 km' }]
  const today = [[workout(LEGS)], [], [workout(UPPER)], [], [workout(LEGS), workout(STRETCH)], [], []][
    day % 7
  ]!
  if (day === 0)
    return [METRICS, PHOTOS, message('¡Empezamos! Hoy toca pierna: ve sin prisa.', '8'), ...today]
  return day === 1 ? [firstCall()] : today
}
const RUNNING: TasksOfDay = day => {
  const minutes = 15 + 5 * Math.floor(day / 7)
  if (day === 0) return [METRICS, HABITS]
  if (day % 7 === 6 && day < 41) return [run(`${minutes + 10} minutos, a un ritmo en el que puedas hablar`)]
  if (day === 41) return [run('10 km. ¡Disfrútalos!'), message('¿Qué tal ha ido? Cuéntamelo.', '20')]
  return day % 7 === 2 || day % 7 === 4 ? [run(`${minutes} minutos`)] : []
}
const YEAR: TasksOfDay = day =>
  [
    ...[[run('45 minutos suaves')], [run('Series: 8 × 400 m')], [run('Cambios de ritmo')]],
    ...[[run('30 minutos suaves')], [run('Cuestas')], [], [run('Tirada larga')]],
  ][day % 7]!

interface Sample extends Partial<Program> {
  name: string
  length: number
  plan: TasksOfDay
}
const SAMPLES: { [id: string]: Sample } = {
  Strength: {
    name: 'Fuerza desde cero',
    description: 'Cuatro semanas con tres días de pesas.\nPara quien empieza o vuelve.',
    length: 4,
    plan: STRENGTH,
    nextProgram: { nextProgramId: 'sampleProgramRunning', startDate: 'daysBeforeProg', daysBefore: 1 },
  },
  Running: { name: 'De 0 a 10 km', description: 'Correr tres días por semana.', length: 6, plan: RUNNING },
  Year: { name: 'Un año hacia el maratón', description: 'De enero a diciembre.', length: 52, plan: YEAR },
  Member: {
    name: 'Recuperación de rodilla después de una operación de menisco, primera fase, sin impacto',
    description: 'Consulta antes con el fisioterapeuta.',
    length: 2,
    plan: day => (day % 2 ? [] : [workout(STRETCH)]),
    owner: COLLABORATORS[0]!,
    ownerName: 'Diego Navarro',
  },
  Shared: {
    name: 'Reto de siete días',
    description: 'Un poco de movimiento cada día.',
    length: 1,
    plan: () => [workout(STRETCH)],
    owner: 'senvara',
    ownerName: 'Senvara',
    team: undefined,
    public: true,
  },
}

/** Writes the programs of the library. One client has followed the first program since Monday. */
export function writePrograms() {
  Object.entries(SAMPLES).forEach(([id, { length, plan, ...program }], at) =>
    db.Programs.insert({
      _id: `sampleProgram${id}`,
      description: '',
      weeksCounter: length,
      program: { weeks: weeksOf(id, length, plan) },
      owner: PROFESSIONAL,
      ownerName: 'Laura Moreno Gil',
      team: PROFESSIONAL,
      public: false,
      removed: false,
      createdAt: daysFromNow(-90 + at),
      updatedAt: daysFromNow(-30),
      ...program,
    }),
  )
  const program = db.Programs.findOne('sampleProgramStrength')!
  const { day: monday } = plannedIn(-((daysFromNow(0).getDay() + 6) % 7))
  giveProgram({
    program,
    clientId: clientId(3),
    by: PROFESSIONAL,
    start: monday,
    assignmentId: 'sampleAssignment',
  })
}
