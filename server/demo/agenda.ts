import { isAllDay } from '@/both/agendaKinds'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { CalEventProf, PrivateEvent, Reminder } from '@/both/contract/teamItems'
import { updateCalendars } from '../areas/agenda/participants'
import { db } from '../store/store'
import { atLocal } from '../time/timeZones'
import { clientId, COLLABORATORS, daysFromNow, plannedIn, PROFESSIONAL } from './core'
import { sessionTypeId } from './sessionTypes'

const [DIEGO, HANNAH] = COLLABORATORS as [string, string]
const clients = (from: number, count: number) => Array.from({ length: count }, (_, at) => clientId(from + at))

/** Returns the date of a day. `day` is the number of days since Monday of this week. */
const dayAt = (day: number) => plannedIn(-((daysFromNow(0).getDay() + 6) % 7) + day).day
const at = (day: number, hour: number) => atLocal(dayAt(day), hour, 'Europe/Madrid')
const commonFields = () => ({ removed: false, createdAt: daysFromNow(-20), updatedAt: daysFromNow(-20) })

type Session = Partial<LiveSession> & Pick<LiveSession, 'owner' | 'title'> & { type: number; hour: number }
const addSession = (_id: string, day: number, { type, hour, participants = [], ...session }: Session) => {
  const { name, color } = db.SessionTypes.findOne(sessionTypeId(type))!
  db.LiveSessions.insert({
    _id,
    details: '',
    duration: 60,
    sessionType: 'face2face',
    location: 'Calle del Pez 12, Madrid',
    categorySession: { _id: sessionTypeId(type), name, color },
    participants,
    participantsLog: participants.map(client => ({
      clientId: client,
      canceled: false,
      bookedBy: 'professional' as const,
      bookedDate: daysFromNow(-6),
    })),
    ...session,
    date: at(day, hour),
    ...commonFields(),
  })
  updateCalendars(_id)
}

const BOOKABLE = { public: true, tags: 'public', useVoucher: false } as const
const ONLINE = { sessionType: 'online', source: 'live', joinURL: 'https://meet.example.com/moreno' } as const
/**
 * Sessions that take place every week on certain days, counted from Monday. All sessions of a series have the same
 * `repeatSession`.
 */
const SERIES: [days: number[], Session][] = [
  [
    [0, 2],
    {
      owner: PROFESSIONAL,
      title: 'HIIT en grupo',
      type: 3,
      hour: 18,
      ...BOOKABLE,
      useVoucher: true,
      limit: 8,
      participants: clients(4, 8),
    },
  ],
  [[1, 3], { owner: PROFESSIONAL, title: 'Fuerza con María', type: 0, hour: 9, participants: clients(0, 1) }],
  [
    [1, 4],
    {
      owner: DIEGO,
      title: 'Yoga al amanecer',
      type: 1,
      hour: 7.5,
      ...BOOKABLE,
      ...ONLINE,
      limit: 12,
      participants: clients(1, 5),
    },
  ],
  [
    [2],
    {
      owner: HANNAH,
      title: 'Consulta de nutrición',
      type: 2,
      hour: 11,
      ...ONLINE,
      duration: 30,
      participants: clients(9, 1),
    },
  ],
  [
    [5],
    {
      owner: HANNAH,
      title: 'Pilates',
      type: 6,
      hour: 10,
      ...BOOKABLE,
      useVoucher: true,
      limit: 6,
      participants: clients(12, 3),
    },
  ],
]
const SINGLE: [day: number, Session][] = [
  [0, { owner: PROFESSIONAL, title: 'Valoración inicial', type: 5, hour: 10, participants: clients(14, 1) }],
  [0, { owner: DIEGO, title: 'Entrenamiento en el parque', type: 0, hour: 18, participants: clients(20, 2) }],
  [
    3,
    {
      owner: PROFESSIONAL,
      title: 'Movilidad y estiramiento para quienes pasan el día entero sentados en una oficina',
      type: 4,
      hour: 17,
      duration: 45,
      participants: [],
    },
  ],
  [
    4,
    {
      owner: PROFESSIONAL,
      title: 'Sesión abierta de fin de mes',
      type: 3,
      hour: 19,
      duration: 90,
      ...BOOKABLE,
      participants: clients(0, 30),
    },
  ],
]

type Planned<T> = Omit<T, '_id' | 'date' | 'removed' | 'createdAt' | 'updatedAt'>
const MEETINGS: [day: number, hour: number, Planned<CalEventProf>][] = [
  [
    0,
    8.5,
    {
      owner: PROFESSIONAL,
      title: 'Reunión de equipo',
      duration: 30,
      participants: [DIEGO, HANNAH],
      visibilityPublic: true,
      repeatEvent: 'sampleTeamMeeting',
    },
  ],
  [
    2,
    13,
    {
      owner: DIEGO,
      title: 'Comida con el gimnasio de al lado',
      duration: 75,
      participants: [PROFESSIONAL],
      location: 'La Musa',
    },
  ],
  [
    4,
    12,
    {
      owner: HANNAH,
      title: 'Formación: nutrición deportiva',
      duration: -1,
      participants: [],
      visibilityPublic: true,
    },
  ],
]
const REMINDERS: [day: number, hour: number, Planned<Reminder>][] = [
  [
    1,
    12,
    {
      owner: PROFESSIONAL,
      title: 'Renovar el seguro',
      duration: 0,
      allDay: true,
      professionals: [PROFESSIONAL],
    },
  ],
  [
    3,
    16,
    {
      owner: PROFESSIONAL,
      title: 'Pedir las fotos de progreso',
      duration: 15,
      allDay: false,
      professionals: [PROFESSIONAL, DIEGO],
      participants: clients(0, 3),
    },
  ],
]
const PRIVATE: [day: number, hour: number, Planned<PrivateEvent>][] = [
  [
    1,
    15,
    {
      owner: PROFESSIONAL,
      title: 'Dentista',
      details: 'Traer la radiografía.',
      duration: 60,
      publicName: 'bussy',
    },
  ],
  [
    3,
    12,
    {
      owner: DIEGO,
      title: 'Médico',
      details: 'Resultados de la analítica.',
      duration: 45,
      publicName: 'bussy',
    },
  ],
  [
    4,
    17,
    {
      owner: HANNAH,
      title: 'Recoger a los niños',
      duration: 60,
      publicName: 'Recoger a los niños',
      repeatPrivateEvent: 'sampleSchool',
    },
  ],
]

/** The weeks in which series take place. 0 is the current week. */
const WEEKS = [-1, 0, 1, 2, 3]
const isSeries = (item: object) => 'repeatEvent' in item || 'repeatPrivateEvent' in item

/** Writes a full week for three trainers. */
export function writeAgenda() {
  SERIES.forEach(([days, session], series) => {
    const repeatSession = `sesionRepeat_sample${series + 1}`
    for (const week of WEEKS) {
      for (const day of days) {
        addSession(`sampleSeries${series + 1}_${week + 1}_${day}`, 7 * week + day, {
          ...session,
          repeatSession,
        })
      }
    }
  })
  SINGLE.forEach(([day, session], index) => addSession(`sampleSession${index + 1}`, day, session))
  const write = <T extends { duration: number }>(
    name: string,
    items: [number, number, T][],
    insert: (item: T & ReturnType<typeof commonFields> & { _id: string; date: Date }) => void,
  ) => {
    items.forEach(([day, hour, item], index) => {
      for (const week of isSeries(item) ? WEEKS : [0]) {
        insert({
          ...item,
          ...commonFields(),
          _id: `sample${name}${index + 1}_${week + 1}`,
          ...(isAllDay(item) && { day: dayAt(7 * week + day) }),
          date: at(7 * week + day, hour),
        })
      }
    })
  }
  write('Meeting', MEETINGS, item => db.CalEventsProf.insert(item))
  write('Reminder', REMINDERS, item => db.Reminders.insert(item))
  write('Private', PRIVATE, item => db.PrivateEvents.insert(item))
}
