import { updateCalendars } from '../areas/agenda/participants'
import { db } from '../store/store'
import { clientId, COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

const TYPES = [
  { es: 'Entrenamiento personal', en: 'Personal training' },
  { es: 'Yoga', en: 'Yoga' },
  { es: 'Consulta de nutrición', en: 'Nutrition consultation' },
  { es: 'HIIT en grupo', en: 'Group HIIT' },
  { es: 'Movilidad y estiramiento', en: 'Mobility and stretching' },
  { es: 'Valoración inicial', en: 'First assessment' },
  { es: 'Pilates', en: 'Pilates' },
]
export const sessionTypeId = (index: number) => `sampleSessionType${index + 1}`

export function writeSessionTypes() {
  TYPES.forEach((name, index) =>
    db.SessionTypes.insert({
      _id: sessionTypeId(index),
      name: { ...name, default: name.es },
      color: `type-custom_${index + 1}`,
      owner: PROFESSIONAL,
      team: PROFESSIONAL,
      createdAt: daysFromNow(-200 + 20 * index),
      updatedAt: daysFromNow(-200 + 20 * index),
      removed: false,
    }),
  )
  for (let index = 0; index < 12; index++) {
    const type = db.SessionTypes.findOne(sessionTypeId(index % 4))!
    const date = daysFromNow(1 + index)
    date.setHours(9 + (index % 8))
    db.LiveSessions.insert({
      _id: `sampleLiveSession${index + 1}`,
      owner: index % 3 ? PROFESSIONAL : COLLABORATORS[0]!,
      title: TYPES[index % 4]!.es,
      details: '',
      date,
      duration: 60,
      sessionType: index % 2 ? 'online' : 'face2face',
      categorySession: { _id: type._id, name: type.name, color: type.color },
      participants: [clientId(index), clientId(index + 1)],
      removed: false,
      createdAt: daysFromNow(-3),
    })
    updateCalendars(`sampleLiveSession${index + 1}`)
  }
}
