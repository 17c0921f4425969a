/**
 * Chat limits that clients get with a plan or an add-on. Such a limit stores the id of the product (`productId`) and ends
 * with the client's next plan. Limits without a product were set by the team or by a tag, and stay.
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

/** Gives a client the chat limit in the automations of a tag or plan. */
export const giveLimit = (clientId: string, automation: AutomationOf<'limitChat'>, productId?: string) =>
  storeLimits(clientId, limitsOf(automation, productId))

/** Gives a client the chat limit of an add-on. It takes no messages away from clients with a running plan. */
export function giveAddonLimit(clientId: string, automation: AutomationOf<'limitChat'>, productId?: string) {
  const client = db.Clients.findOne(clientId)!
  const limits = limitsOf(automation, productId)
  if (limits.numLimitChat < 0 || !isRunningAt(client.subscriptionData, now()))
    return storeLimits(clientId, limits)
  const { configChat } = client.subscriptionData
  const present = chatLimitsOf(configChat, ownerOf(client))
  if (present.numLimitChat < 0) return
  storeLimits(clientId, {
    ...present,
    numLimitChat: Math.max(limits.numLimitChat, present.numLimitChat),
    msgPendingSend: Math.max(limits.msgPendingSend, present.msgPendingSend),
    // A limit that the team has set gets no product, because the next payment would end it.
    ...(configChat?.productId && limits.numLimitChat > present.numLimitChat && { productId }),
  })
}

/**
 * Replaces the chat limit of another product by that of the client's plan or, if the plan has none, by that of the team.
 * An add-on that allows more messages keeps its limit.
 */
export function endFormerLimit(clientId: string, { _id: planId, automations }: Plan) {
  const client = db.Clients.findOne(clientId)!
  const { configChat } = client.subscriptionData
  if (!configChat?.productId || configChat.productId === planId) return
  const automation = automations.find(({ type }) => type === 'limitChat') as
    AutomationOf<'limitChat'> | undefined
  const limits = automation && limitsOf(automation, planId)
  const isOfAddon = !!db.Addons.findOne(configChat.productId)
  if (!isOfAddon || allowedBy(configChat, client) <= allowedBy(limits, client)) storeLimits(clientId, limits)
}

/**
 * Restores the chat limit from before a change of plan if it allows more messages, because the client has paid for them.
 * It ends with the next payment. If the new plan has given the client a tag with a limit, that limit applies immediately.
 * `before`: the client before the change. `formerPlan`: the id of the former plan.
 */
export function keepPaidLimit(before: Client, formerPlan: string) {
  const { configChat } = before.subscriptionData
  const present = db.Clients.findOne(before._id)!.subscriptionData.configChat
  const isOfTag = !!present && !present.productId
  if (isOfTag || allowedBy(configChat, before) <= allowedBy(present, before)) return
  const paid = chatLimitsOf(configChat, ownerOf(before))
  storeLimits(before._id, { ...paid, productId: configChat?.productId ?? formerPlan })
}
