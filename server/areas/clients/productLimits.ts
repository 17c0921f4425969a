/**
 * Chat limits that clients get with a plan or an add-on. Such a limit stores the id of the product (`productId`) and ends
 * with the client's next plan. Limits without a product were set by the team or by a tag, and stay until the client gets a
 * plan with a limit.
 */
import { chatLimitsOf } from '@/both/chatLimits'
import { isRunningAt } from '@/both/clientSubscription'
import type { AutomationOf } from '@/both/contract/automations'
import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import { now } from '../../time/clock'
import { db } from '../../store/store'

type Limits = Client['subscriptionData']['configChat']

const storeLimits = (clientId: string, limits: Limits) =>
  db.Clients.change(clientId, ({ subscriptionData }) => (subscriptionData.configChat = limits))

const limitsOf = ({ numLimitChat }: AutomationOf<'limitChat'>, productId?: string) => {
  const limit = Math.max(-1, Math.trunc(Number(numLimitChat)) || 0)
  return { numLimitChat: limit, msgPendingSend: limit, productId }
}

const ownerOf = ({ subscriptionData }: Client) => db.Professionals.findOne(subscriptionData.professionalId)

/** Returns how many messages these limits, or those of the team, allow in a month. */
const allowedBy = (limits: Limits, client: Client) => {
  const { numLimitChat } = chatLimitsOf(limits, ownerOf(client))
  return numLimitChat < 0 ? Infinity : numLimitChat
}

/** Gives a client the chat limit of a tag. */
export const giveLimit = (clientId: string, automation: AutomationOf<'limitChat'>) =>
  storeLimits(clientId, limitsOf(automation))

/** Gives a client the chat limit of an add-on. It takes no messages away from clients with a running plan. */
export function giveAddonLimit(clientId: string, automation: AutomationOf<'limitChat'>, productId: string) {
  const client = db.Clients.findOne(clientId)!
  const limits = limitsOf(automation, productId)
  if (limits.numLimitChat < 0 || !isRunningAt(client.subscriptionData, now()))
    return storeLimits(clientId, limits)
  const { configChat } = client.subscriptionData
  const present = chatLimitsOf(configChat, ownerOf(client))
  if (present.numLimitChat < 0) return
  const isRaised = limits.numLimitChat > present.numLimitChat
  // A low limit that the team has set for this client gets no product, because the next payment would end it.
  const isOfTeam = !configChat?.productId && allowedBy(limits, client) <= allowedBy(undefined, client)
  storeLimits(clientId, {
    ...present,
    numLimitChat: Math.max(limits.numLimitChat, present.numLimitChat),
    msgPendingSend: Math.max(limits.msgPendingSend, present.msgPendingSend),
    ...(isRaised && !isOfTeam && { productId }),
  })
}

/**
 * Gives a client the chat limit of a plan. If the plan has none, the limit of the former plan ends. An add-on that allows
 * more messages keeps its limit. `isChange`: the client has changed to this plan, and keeps the messages that are already
 * paid until the next payment.
 */
export function givePlanLimit(clientId: string, { _id: planId, automations }: Plan, isChange = false) {
  const client = db.Clients.findOne(clientId)!
  const { configChat } = client.subscriptionData
  const automation = automations.find(({ type }) => type === 'limitChat') as
    AutomationOf<'limitChat'> | undefined
  if (!automation && !configChat?.productId) return
  const limits = automation && limitsOf(automation, planId)
  const [present, next] = [allowedBy(configChat, client), allowedBy(limits, client)]
  if (present > next && db.Addons.findOne(configChat?.productId ?? '')) return
  if (!isChange || next > present) storeLimits(clientId, limits)
  else storeLimits(clientId, { ...chatLimitsOf(configChat, ownerOf(client)), endedBy: planId })
}

/** Ends the limit of a former plan or an add-on when the client pays for a plan whose automations have already run. */
export function endFormerLimit(clientId: string, plan: Plan) {
  const { productId = plan._id, endedBy } = db.Clients.findOne(clientId)!.subscriptionData.configChat ?? {}
  if (productId !== plan._id || endedBy === plan._id) givePlanLimit(clientId, plan)
}
