import { checkoutPath } from '@/both/checkoutLink'
import type { Client } from '@/both/contract/clients'
import type { Language, Professional } from '@/both/contract/core'
import { languageOf } from '@/both/people'
import { db } from '../../store/store'
import { canBeginAnew, canBeUnused, hasPassword, newStartOf, removeAccount } from '../accounts'
import { offerNewStart, removeClient } from '../clients'
import { NO_EXAMPLE } from '../sharing'
import { ownerOf } from './places'

/** Whether there is anything that the sign-up has not brought: from then on it is somebody's account. */
function holdsSomething(client: Client) {
  const { _id, userId, personalData, subscriptionData, nutrition, evolution } = client
  if (subscriptionData.stripeCustomer) return true
  // Nobody has been in there: whatever it holds comes from a trainer who may be anybody, too.
  if (!hasPassword(userId!)) return false
  const ofClient = [db.CalEvents, db.CalEventsNutrition, db.Conversations]
  return (
    !!subscriptionData.sessionVouchers?.length ||
    !!nutrition?.plan?.length ||
    !!personalData.initialFormCompleted ||
    !!personalData.forms?.some(({ formCompleted }) => formCompleted) ||
    !!evolution?.checks?.length ||
    !!evolution?.photos?.length ||
    ofClient.some(table => table.findOne({ clientId: _id })) ||
    [db.Images, db.Documents, db.VoiceNotes].some(table => table.findOne({ userId }))
  )
}

/** The onboarding comes before all else, and ends with the first look at the application. */
const hasBegun = ({ _id, registerInfo }: Professional) =>
  typeof registerInfo?.registerStage !== 'number' || !!db.Clients.findOne({ ...ofTeam(_id), ...NO_EXAMPLE })
const ofTeam = (teamId: string) => ({ 'subscriptionData.professionalId': teamId })

function removeOwner({ _id }: Professional, userId: string) {
  db.Clients.find(ofTeam(_id)).forEach(removeClient)
  db.Professionals.remove(_id)
  removeAccount(userId)
}

canBeUnused(({ _id: userId }) => {
  const client = db.Clients.findOne({ userId })
  if (client) return holdsSomething(client) ? undefined : () => removeClient(client)
  const owner = db.Professionals.findOne({ userId, 'subscriptionData.teamProfessional': null })
  return owner && !hasBegun(owner) ? () => removeOwner(owner, userId) : undefined
})

/** Anybody can have signed up with somebody else's address: its owner gets a way to begin anew. */
export function mailNewStart(
  email: string,
  professionalId: string,
  link: () => Parameters<typeof checkoutPath>[1],
) {
  if (!canBeginAnew(email)) return
  const owner = ownerOf(professionalId)
  const query = { ...link(), email, proof: newStartOf(email) }
  offerNewStart(email, languageOf(owner), checkoutPath(owner.personalData?.subdomain ?? '', query))
}

/** The same where trainers register, or join the team that has invited them. */
export function mailNewStartOfTrainer(email: string, language: Language, invitation?: string) {
  if (!canBeginAnew(email)) return
  const query = new URLSearchParams({ email, proof: newStartOf(email), lang: language })
  const page = invitation ? `/invitacion/${encodeURIComponent(invitation)}` : '/register'
  offerNewStart(email, language, `${page}?${query}`)
}
