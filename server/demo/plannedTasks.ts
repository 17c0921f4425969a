import type { CalEvent } from '@/both/contract/calEvents'
import { hasHour } from '../time/plannedDays'
import { db, transaction } from '../store/store'
import { clientId, daysFromNow, plannedIn, PROFESSIONAL } from './core'

type Task = Pick<CalEvent, 'type' | 'title'> & Partial<CalEvent>

const atHour = (days: number, hour: number) => {
  const date = daysFromNow(days)
  date.setHours(hour)
  return date
}

/**
 * Returns tasks with their day, counted from today. Most of these tasks have types that do not occur in `calendars.ts`.
 */
const TASKS = (): [day: number, task: Task][] => {
  const [video] = db.VideoSessions.find({ public: { $ne: true } })
  const target = { distance: '', calories: '210', time: { hours: '', minutes: '25', seconds: '' } }
  const videoResult = { target, comments: 'Me ha encantado, ¿hay más como esta?', rpe: '4' }
  const videoTask: Task | undefined = video && {
    type: 'videoSession',
    title: video.name,
    videoSessionId: video._id,
    url: video.url,
    description: video.description,
  }
  return [
    ...(videoTask
      ? [
          [-6, { ...videoTask, completed: true, resultCardio: videoResult }] as [number, Task],
          [8, { ...videoTask, notes: 'Hazla sin zapatillas y con una esterilla.' }] as [number, Task],
        ]
      : []),
    [
      -3,
      {
        type: 'registerActivity',
        title: 'Ruta por la sierra con la familia',
        completed: true,
        payload: {
          details: 'Mucho desnivel.\nLas rodillas, bien.',
          distance: '11,4',
          timeHour: '3',
          timeMinute: '20',
          timeSecond: '',
          calories: '',
          effort: '6',
        },
      },
    ],
    [
      -2,
      { type: 'programMsg', title: 'Mensaje programado', msgText: '¿Qué tal la semana?', completed: true },
    ],
    [
      2,
      {
        type: 'programMsg',
        title: 'Mensaje programado',
        msgText: 'Mañana toca pierna: cena bien y duerme ocho horas.',
        date: atHour(2, 20),
      },
    ],
    [
      5,
      {
        type: 'programForm',
        title: 'Formulario programado',
        formId: db.Forms.findOne({ owner: PROFESSIONAL })?._id,
      },
    ],
    [
      9,
      {
        type: 'cardio',
        title: 'Marcha nórdica por la playa con los bastones nuevos',
        activity: 'Otro',
        cardioText: '',
      },
    ],
    [12, { type: 'bodyPhoto', title: 'Fotos de progreso' }],
  ]
}

const plan = (id: string, day: number, task: Task) =>
  db.CalEvents.insert({
    _id: id,
    clientId: clientId(0),
    professionalId: PROFESSIONAL,
    ...(hasHour(task.type) ? { date: daysFromNow(day) } : plannedIn(day)),
    completed: false,
    removed: false,
    createdAt: daysFromNow(Math.min(day, -4)),
    updatedAt: daysFromNow(Math.min(day, 0)),
    ...task,
  })

export function writePlannedTasks() {
  db.Clients.change(clientId(0), ({ subscriptionData }) => {
    subscriptionData.planActiveDate = daysFromNow(-19)
    subscriptionData.current_period_end ??= daysFromNow(11)
  })
  TASKS().forEach(([day, task], at) => plan(`samplePlannedTask${at + 1}`, day, task))
  const result = db.Clients.findOne(clientId(0))?.evolution?.checks?.[1]
  if (!result) return
  const day = Math.round((result.date.getTime() - daysFromNow(0).getTime()) / 86_400_000)
  plan('sampleMeasured', day - 1, { type: 'bodyStats', title: 'Medidas corporales', completed: true, result })
}

/** Writes a completed photo task. Call this function after the progress photos were added. */
export const writePhotoTask = () =>
  transaction(() => {
    const [photo] = db.Clients.findOne(clientId(0))?.evolution?.photos ?? []
    if (photo)
      plan('samplePhotographed', -8, {
        type: 'bodyPhoto',
        title: 'Fotos de progreso',
        completed: true,
        photo,
      })
  })
