import { checkoutPath, signatureOfLink } from '@/both/checkoutLink'
import { normalTagName } from '@/both/storedWords'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { sendOrFind } from '../../mails/outbox'
import { db } from '../../store/store'
import { canSignUp, normalEmail, openAccount, proofOf } from '../accounts'
import { addClient, announceClient, inviteClient, sendAccess, tagNamed } from '../clients'
import { VOUCHER_OFFER_FIELDS } from '../products'
import { sellsEndedVoucher } from '../vouchers'
import { mailNewStart, mailNewStartOfTrainer } from './newStart'
import { completeInvited, enrol, latestInvitation, teamDataOfLink } from './newClient'
import { hasPlaces, ownerOf } from './places'
import { invitedClient, guestWithoutProof } from './signUpClient'

export const methods = defineMethods({
  createClient(caller, record, professionalId, typedEmail, kind) {
    const email = normalEmail(typedEmail)
    if (kind === 'clientInvitation') return addClient(caller, record, email)
    const proof = signatureOfLink('proof', record.personalData.originURL)
    const userId = openAccount(caller, email, 'client', record.settings ?? {}, proof)
    const clientId = enrol(record, professionalId, email, userId)
    announce(clientId)
    return clientId
  },
  updateClientSignup({ client }, clientId, record) {
    if (client?._id !== clientId) return refuse('notFound')
    // The client may already have finished the sign-up in another window.
    if (!client.subscriptionData.pendingInvitation) return
    completeInvited(client, record)
    announce(client._id)
  },
  checkEmailNotExist(_caller, { email, professionalId, proof = '' }) {
    return (
      canSignUp(normalEmail(email), proof) || (!!professionalId && !!invitedClient(professionalId, email))
    )
  },
  mayRegister(_caller, { email: typed, proof = '', invitation, language }) {
    const email = normalEmail(typed)
    if (canSignUp(email, proof)) return true
    mailNewStartOfTrainer(email, language, invitation)
    return false
  },
  checkVacancies({ client }, professionalId) {
    if (client?.subscriptionData.professionalId === professionalId) return true
    const owner = db.Professionals.findOne(professionalId)
    return !!owner && hasPlaces(owner)
  },
  inviteAgain(_caller, { email, professionalId, product, addon, proof = '', ...origin }) {
    const client = invitedClient(professionalId, email)
    const isPurchase = !!product || !!addon
    // Invited visitors can sign up by any link. Only to buy something, they must use the link in their invitation.
    const guest = isPurchase ? guestWithoutProof(professionalId, email, proof) : undefined
    const link = () => ({ product, addon, ...teamDataOfLink(origin, professionalId, normalEmail(email)) })
    if (!client && !guest) {
      // Throws now if the link has ended. Otherwise, the visitor would first answer all questions.
      if (canSignUp(normalEmail(email), proof))
        latestInvitation(origin.originURL, professionalId, normalEmail(email))
      else mailNewStart(normalEmail(email), professionalId, link)
      return false
    }
    const owner = ownerOf(professionalId)
    const pathFor = (person = {}) =>
      checkoutPath(owner.personalData?.subdomain ?? '', { ...link(), ...person })
    const invite = ({ email, name, surname }: NonNullable<typeof guest>) =>
      inviteClient({ email, name }, owner, pathFor({ email, name, surname, proof: proofOf(email) }))
    sendOrFind(normalEmail(email), () =>
      client ? sendAccess(client, true, isPurchase ? pathFor() : undefined) : invite(guest!),
    )
    return true
  },
  getTagsByName(_caller, { _tagName, _profId }) {
    const tag = tagNamed(_profId, normalTagName(_tagName))
    return tag && { _id: tag._id, name: tag.name }
  },
})

const announce = (clientId: string) => {
  const client = db.Clients.findOne(clientId)!
  if (!client.isApart) announceClient(client)
}

/** The fields of a product that a price list shows. Visitors cannot read its automations. */
const ON_SALE = ['name', 'description', 'price', 'currency', 'taxName', ...VOUCHER_OFFER_FIELDS]
const PLAN = selectFields([...ON_SALE, 'owner', 'firstMonthExtra', 'frecuency', 'trialPeriod'])
const ADDON = selectFields([...ON_SALE, 'professionalId'])
const IS_SOLD = { removed: { $ne: true } }

export const publications = definePublications({
  subscriptionPlansById({ client }, _id) {
    const plan = db.SubscriptionPlans.findOne({ ...IS_SOLD, _id })
    const isSold = plan && !sellsEndedVoucher(plan, client)
    return isSold ? { SubscriptionPlans: db.SubscriptionPlans.find({ _id }, PLAN) } : {}
  },
  addonById({ client }, _id) {
    const addon = db.Addons.findOne({ ...IS_SOLD, _id })
    return addon && !sellsEndedVoucher(addon, client) ? { Addons: db.Addons.find({ _id }, ADDON) } : {}
  },
})
