import { now } from '../../time/clock'
import { onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'

const KIND = 'clientTagsOfProfessional'

/**
 * Brings a team owner's list of tags up to date with those that the clients carry. Thousands may get one at once: then
 * it is done once for all of them.
 */
export const updateClientTagsOfProfessional = (professionalId: string) =>
  schedule({ kind: KIND, key: professionalId, at: now(), payload: professionalId })

onDue<string>(KIND, professionalId => {
  const ofTeam = { 'subscriptionData.professionalId': professionalId }
  const clients = db.Clients.find(ofTeam, { fields: { tags: 1 } })
  const clientTags = [...new Set(clients.flatMap(({ tags = [] }) => tags))].sort()
  db.Professionals.change(professionalId, professional => Object.assign(professional, { clientTags }))
})
