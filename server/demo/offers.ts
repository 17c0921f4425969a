import type { Appointment, Length } from '@/both/contract/appointments'
import { db } from '../store/store'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'
import { sessionTypeId } from './sessionTypes'

const minutes = (number: number): Length => ({ number, prev: 'minutes', type: 'preset' })
/** The hours that clients can book on each day, from Monday on. */
const week = (...days: [start: string, end: string][][]) =>
  Array.from({ length: 7 }, (_, position) => ({
    position,
    selected: !!days[position]?.length,
    slots: (days[position] ?? []).map(([start, end]) => ({ start, end })),
  }))
const MORNING: [string, string] = ['09:00', '13:00']
const AFTERNOON: [string, string] = ['16:00', '19:30']

type Offer = Omit<Appointment, '_id' | 'date' | 'createdAt' | 'categorySession'> & {
  type: number
  from: number
  until: number
}
const OFFERS: Offer[] = [
  {
    owner: PROFESSIONAL,
    title: 'Valoración inicial',
    details: 'Medimos, hablamos de tus objetivos y planificamos juntos las primeras semanas.',
    sessionType: 'face2face',
    location: 'Calle del Pez 12, Madrid',
    type: 5,
    from: -10,
    until: 50,
    duration: minutes(45),
    durationAfter: minutes(15),
    slots: week([MORNING, AFTERNOON], [AFTERNOON], [MORNING], [AFTERNOON], [MORNING], [MORNING]),
    tags: 'public',
    active: true,
  },
  {
    owner: COLLABORATORS[1]!,
    title: 'Consulta de nutrición',
    sessionType: 'online',
    source: 'live',
    joinURL: 'https://meet.example.com/moreno',
    type: 2,
    from: -3,
    until: 27,
    duration: minutes(30),
    slots: week([MORNING], [], [MORNING], [], [MORNING]),
    useVoucher: true,
    tags: 'public',
    active: true,
  },
  {
    owner: PROFESSIONAL,
    title: 'Entrenamiento personal de verano en la playa, también para quienes nunca han entrenado antes',
    sessionType: 'face2face',
    type: 0,
    from: -160,
    until: -100,
    duration: { number: 120, prev: 'hours', type: 'mine' },
    slots: week([MORNING]),
    tags: 'public',
    active: true,
  },
]

export function writeOffers() {
  OFFERS.forEach(({ type, from, until, ...offer }, index) => {
    const { name, color } = db.SessionTypes.findOne(sessionTypeId(type))!
    db.Appointments.insert({
      ...offer,
      _id: `sampleOffer${index + 1}`,
      categorySession: { _id: sessionTypeId(type), name, color },
      date: {
        type: 'datesInterval',
        dates: { startDate: daysFromNow(from), endDate: daysFromNow(until) },
      },
      timeZone: 'Europe/Madrid',
      removed: false,
      createdAt: daysFromNow(from),
      updatedAt: daysFromNow(from),
    })
  })
}
