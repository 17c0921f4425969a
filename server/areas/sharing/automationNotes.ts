import type { Automation, AutomationType } from '@/both/contract/automations'
import { languageOf } from '@/both/people'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { serverText } from '../../texts'

/** Adds a note to the client's record, which tells the trainers what could not be given automatically. */
export function addMissingAutomationsNote(clientId: string, missing: readonly Automation[], origin: string) {
  const owner = db.Clients.findOne(clientId)!.subscriptionData.professionalId
  const language = languageOf(db.Professionals.findOne(owner))
  const nameOf = (type: AutomationType) =>
    type === 'workoutProgram' ? serverText('notes.workoutProgram')[language] : type
  const lines = missing.map(({ type }) => `- ${nameOf(type)}`)
  const note = [serverText('notes.automationsLeft', { origin })[language], ...lines].join('\n')
  db.Notes.insert({ clientId, note, owner, createdAt: now(), updatedAt: now() })
}
