/**
 * A visitor may sign up with the email address of another person. Until the address is confirmed, its real owner can
 * still sign up with it: a mailed link proves who reads the address. The visitor's account then loses the address.
 */
import { checkoutPath } from '@/both/checkoutLink'
import type { Language, Professional } from '@/both/contract/core'
import { languageOf } from '@/both/people'
import { db } from '../../store/store'
import { isEmailUnconfirmed, proofOf, removeAccount, setRegistrationCleanup } from '../accounts'
import { offerNewStart, removeClient } from '../clients'
import { NO_EXAMPLE } from '../sharing'
import { ownerOf } from './places'

/** Whether a trainer has begun to use the application: the onboarding is finished, or there are clients. */
const hasBegun = ({ _id, registerInfo }: Professional) =>
  typeof registerInfo?.registerStage !== 'number' || !!db.Clients.findOne({ ...ofTeam(_id), ...NO_EXAMPLE })
const ofTeam = (teamId: string) => ({ 'subscriptionData.professionalId': teamId })

function removeOwner({ _id }: Professional, userId: string) {
  db.Clients.find(ofTeam(_id)).forEach(removeClient)
  db.Professionals.remove(_id)
  removeAccount(userId)
}

setRegistrationCleanup(({ _id: userId }) => {
  const owner = db.Professionals.findOne({ userId, 'subscriptionData.teamProfessional': null })
  if (!owner || hasBegun(owner)) return false
  removeOwner(owner, userId)
  return true
})

/**
 * If an unconfirmed account has this email address, mails a link with which the real owner of the address can sign up.
 */
export function mailNewStart(
  email: string,
  professionalId: string,
  link: () => Parameters<typeof checkoutPath>[1],
) {
  if (!isEmailUnconfirmed(email)) return
  const owner = ownerOf(professionalId)
  const query = { ...link(), email, proof: proofOf(email) }
  offerNewStart(email, languageOf(owner), checkoutPath(owner.personalData?.subdomain ?? '', query))
}

/**
 * If an unconfirmed account has this email address, mails a link with which the real owner of the address can register
 * as a trainer or, with `invitation`, join a team.
 */
export function mailNewStartOfTrainer(email: string, language: Language, invitation?: string) {
  if (!isEmailUnconfirmed(email)) return
  const query = new URLSearchParams({ email, proof: proofOf(email), lang: language })
  const page = invitation ? `/invitacion/${encodeURIComponent(invitation)}` : '/register'
  offerNewStart(email, language, `${page}?${query}`)
}
