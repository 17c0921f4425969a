import type { Automation, AutomationType } from '@/both/contract/automations'
import { languageOf } from '@/both/people'
import { now } from '../../time/clock'
import { db } from '../../store/store'

const NAMES: Partial<Record<AutomationType, { es: string; en: string }>> = {
  workoutProgram: { es: 'asignar el programa de entrenamiento', en: 'assign the training program' },
}

const TEXTS = {
  es: (origin: string) => `Automatizaciones de «${origin}» que tienes que hacer tú:`,
  en: (origin: string) => `Automations of “${origin}” that are left for you to do:`,
}

/** Tells the professional, among the client's notes, what has not happened by itself. */
export function noteAutomationsLeft(clientId: string, left: readonly Automation[], origin: string) {
  const owner = db.Clients.findOne(clientId)!.subscriptionData.professionalId
  const language = languageOf(db.Professionals.findOne(owner))
  const lines = left.map(({ type }) => `- ${NAMES[type]?.[language] ?? type}`)
  const note = [TEXTS[language](origin), ...lines].join('\n')
  db.Notes.insert({ clientId, note, owner, createdAt: now(), updatedAt: now() })
}
