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
    const { name, automations } = carrierFor(caller, client, _id)
    const types = wanted?.map(({ type }) => type)
    const chosen = types ? automations.filter(({ type }) => types.includes(type)) : automations
    runAutomations(client._id, chosen, name)
  },
})

const notFound = () => refuse('notFound', 'No hemos encontrado a este cliente.')

const clientOf = (caller: Caller, professionalId: string, email: string): Client => {
  const ofProfessional = { 'subscriptionData.professionalId': professionalId, 'personalData.email': email }
  return db.Clients.findOne({ $and: [visibleClients(caller), ofProfessional] }) ?? notFound()
}

interface Carrier {
  name: string
  automations: readonly Automation[]
}

/** Clients may only ask for what they have: their own tags and their own plan. */
const carrierFor = (caller: Caller, client: Client, _id: string): Carrier => {
  const { professionalId, plan_name } = client.subscriptionData
  const tag = db.Tags.findOne({ _id, professionalId })
  const carrier: Carrier | undefined = tag ?? db.SubscriptionPlans.findOne({ _id, owner: professionalId })
  const isHeld = tag ? client.tags?.includes(tag.name) : carrier?.name === plan_name
  const mayAsk = isProfessionalSide(caller) ? isPermitted(caller, 'editUserInfo') : isHeld
  if (!carrier || !mayAsk) return refuse('notFound', 'Estas automatizaciones ya no existen.')
  return carrier
}
