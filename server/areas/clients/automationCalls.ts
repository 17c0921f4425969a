import type { Automation } from '@/both/contract/automations'
import type { Client } from '@/both/contract/clients'
import { normalEmail } from '../accounts'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { isPermitted, isProfessionalSide, visibleClients } from '../../connection/rights'
import { db } from '../../store/store'
import { runAutomations } from './automations'

export const methods = defineMethods({
  automationsAssignClient(caller, { _id, automations: wanted }, professionalId, email) {
    const client = clientOf(caller, professionalId, normalEmail(email))
    const automations = carriedBy(caller, client, _id)
    const types = wanted?.map(({ type }) => type)
    const chosen = types ? automations.filter(({ type }) => types.includes(type)) : automations
    runAutomations(client._id, chosen, _id)
  },
})

const notFound = () => refuse('notFound', 'No hemos encontrado a este cliente.')

const clientOf = (caller: Caller, professionalId: string, email: string): Client => {
  const ofProfessional = { 'subscriptionData.professionalId': professionalId, 'personalData.email': email }
  return db.Clients.findOne({ $and: [visibleClients(caller), ofProfessional] }) ?? notFound()
}

/** Clients may only ask for those of their own tags: what a plan gives comes with its payment. */
const carriedBy = (caller: Caller, client: Client, _id: string): readonly Automation[] => {
  const { professionalId } = client.subscriptionData
  const tag = db.Tags.findOne({ _id, professionalId })
  const carrier = tag ?? db.SubscriptionPlans.findOne({ _id, owner: professionalId })
  const mayAsk = isProfessionalSide(caller)
    ? isPermitted(caller, 'editUserInfo')
    : !!tag && client.tags?.includes(tag.name)
  return carrier && mayAsk ? carrier.automations : refuse('notFound', 'Estas automatizaciones ya no existen.')
}
