import { now } from '../clock'
import { db } from '../store/store'
import { clientId, COLLABORATORS, daysFromNow } from './core'

const DEEDS: [type: string, title: string][] = [
  ['workout', 'Fuerza en casa'],
  ['cardio', 'Rodaje suave de 5 km'],
  ['bodyStats', ''],
  ['workout', 'Pierna y glúteo, con mucha calma en la bajada y sin prisa entre series'],
  ['programForm', '¿Qué tal la semana?'],
  ['videoSession', 'Movilidad de cadera'],
  ['bodyPhoto', ''],
]
const MINUTE = 60_000

/** What clients have done lately, ever further back. */
export function writeRecentTasks() {
  for (let at = 0; at < 18; at++) {
    const [type, title] = DEEDS[at % DEEDS.length]!
    const date = new Date(now().getTime() - (12 + 35 * at * at) * MINUTE)
    db.RecentTasks.insert({ clientId: clientId((at * 5) % 40), date, type, title })
  }
}

/** When one of the team has been here last; the other has never come. */
export function writeVisits() {
  const { userId } = db.Professionals.findOne(COLLABORATORS[0])!
  const use = { userAgent: '', version: '', timeZone: 'Europe/Madrid', offset: 0 }
  db.Activity.insert({ ...use, userId: userId!, date: daysFromNow(-1) })
}
