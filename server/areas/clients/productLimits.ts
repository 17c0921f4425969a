/**
 * Chat limits that clients get with a plan or an add-on. Such a limit stores the id of the product (`productId`), because
 * the client's next plan can end it: see `givePlanLimit`. All other limits come from the team or from a tag, and stay
 * until the client gets a plan with a limit.
 */
import { chatLimitsOf } from '@/both/chatLimits'
import { isRunningAt } from '@/both/clientSubscription'
import type { AutomationOf } from '@/both/contract/automations'
import type { Client } from '@/both/contract/clients'
import type { Addon, Plan } from '@/both/contract/products'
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

const limitsIn = (product: Plan | Addon) => {
  const automation = product.automations?.find(({ type }) => type === 'limitChat')
  return automation && limitsOf(automation as AutomationOf<'limitChat'>, product._id)
}

/** Returns the limits of the add-on from which the client has the present limits, if any. */
const addonLimitsOf = (present: Limits) => {
  const addon = db.Addons.findOne(present?.productId ?? '')
  // With `endedBy`, the present limit can be that of the former plan, even if the client has bought an add-on since.
  return addon && (present?.endedBy ? limitsIn(addon) : present)
}

/** Gives a client the chat limit of a tag. */
export const giveLimit = (clientId: string, automation: AutomationOf<'limitChat'>) =>
  storeLimits(clientId, limitsOf(automation))

/** Gives a client the chat limit of an add-on. Messages that came with a running plan or another add-on stay. */
export function giveAddonLimit(clientId: string, automation: AutomationOf<'limitChat'>, productId: string) {
  const client = db.Clients.findOne(clientId)!
  const limits = limitsOf(automation, productId)
  const { configChat } = client.subscriptionData
  const ofAddon = addonLimitsOf(configChat)
  const hasPaid = isRunningAt(client.subscriptionData, now()) || ofAddon
  if (limits.numLimitChat < 0 || !hasPaid) return storeLimits(clientId, limits)
  const present = chatLimitsOf(configChat, ownerOf(client))
  if (present.numLimitChat < 0 && !configChat?.endedBy) return
  const isRaised = allowedBy(limits, client) > allowedBy(configChat, client)
  // A low limit that the team has set for this client gets no product, because the next payment would end it.
  const isOfTeam = !configChat?.productId && allowedBy(limits, client) <= allowedBy(undefined, client)
  // Whether the limit of this add-on is the one that can still apply after the next payment for a plan.
  const outlastsPayment = ofAddon
    ? allowedBy(limits, client) > allowedBy(ofAddon, client)
    : configChat?.endedBy || (isRaised && !isOfTeam)
  storeLimits(clientId, {
    ...present,
    ...(isRaised && { numLimitChat: limits.numLimitChat }),
    msgPendingSend: Math.max(limits.msgPendingSend, present.msgPendingSend),
    ...(outlastsPayment && { productId }),
  })
}

/**
 * Gives a client the chat limit of a plan or, if the plan has none, that of the team. An add-on that allows more messages
 * keeps its limit, unless the client buys a plan that has one. After a change of plan, the client keeps the messages that
 * are already paid until the next payment.
 */
export function givePlanLimit(clientId: string, plan: Plan, event: 'purchase' | 'change' | 'payment') {
  const client = db.Clients.findOne(clientId)!
  const { configChat } = client.subscriptionData
  const ofPlan = limitsIn(plan)
  if (!ofPlan && !configChat?.productId) return
  const ofAddon = event === 'purchase' && ofPlan ? undefined : addonLimitsOf(configChat)
  const next = ofAddon && allowedBy(ofAddon, client) >= allowedBy(ofPlan, client) ? ofAddon : ofPlan
  if (next && next === configChat) return
  if (event !== 'change' || allowedBy(next, client) > allowedBy(configChat, client))
    return storeLimits(clientId, next)
  storeLimits(clientId, { ...chatLimitsOf(configChat, ownerOf(client)), endedBy: plan._id })
}

/** Ends the limit of a former plan or an add-on when the client pays for a plan whose automations have already run. */
export function endFormerLimit(clientId: string, plan: Plan) {
  const { productId = plan._id, endedBy } = db.Clients.findOne(clientId)!.subscriptionData.configChat ?? {}
  if (productId !== plan._id || endedBy === plan._id) givePlanLimit(clientId, plan, 'payment')
}
