import { now } from '../../time/clock'
import { onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'

const KIND = 'clientTagsOfProfessional'

/**
 * Updates the list of all tags that the team's clients have. Runs as due work, so that it runs only once if thousands
 * of clients get a tag at the same time.
 */
export const updateClientTagsOfProfessional = (professionalId: string) =>
  schedule({ kind: KIND, key: professionalId, at: now(), payload: professionalId })

onDue<string>(KIND, professionalId => {
  const ofTeam = { 'subscriptionData.professionalId': professionalId }
  const clients = db.Clients.find(ofTeam, { fields: { tags: 1 } })
  const clientTags = [...new Set(clients.flatMap(({ tags = [] }) => tags))].sort()
  db.Professionals.change(professionalId, professional => Object.assign(professional, { clientTags }))
})
