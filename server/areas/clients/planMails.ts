/** Mails about a client's plan, for example when it is changed or canceled. */
import { endsPeriodEarly, lastDayToPayOf, waitsForService } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import type { Language } from '@/both/contract/core'
import { businessName } from '@/both/people'
import { letter, writeTo, writeToOwner } from '../../mails/letter'
import { recordOf, nameForTeam } from '../../mails/recipients'
import { db } from '../../store/store'
import { dateInText } from '../../texts'
import { now } from '../../time/clock'
import { zoneOfPlan } from '../payments'

type PlanChange = 'ends' | 'goesOn' | 'changed'
type Price = Record<Language, string>

/**
 * Returns the day on which the plan ends, as a text. If a renewal was not paid, this is the last day on which the
 * client can still pay. Undefined if the service has not started yet.
 */
function endInText(client: Client) {
  const { ended_at, current_period_end } = client.subscriptionData
  const end = lastDayToPayOf(client.subscriptionData) ?? ended_at ?? current_period_end
  return end && dateInText(end, zoneOfPlan(client))
}

/**
 * Returns what the client loses if the plan ends now. `isCutShort`: the rest of the present period. `waits`: a whole
 * period, because the service has not started yet. Nothing is lost if the payment was refunded.
 */
function lossOf({ subscriptionData }: Client) {
  const { stripeSubscription = '', current_period_end: end } = subscriptionData
  if (db.CardSubscriptions.findOne(stripeSubscription)?.isPaidBack) return {}
  const waits = waitsForService(subscriptionData)
  return { waits, isCutShort: !waits && !!end && endsPeriodEarly(now(), end) }
}

/** Returns the client, the owner, and the values for the mails. */
function partiesOf(clientId: string) {
  const client = db.Clients.findOne(clientId)!
  const { professionalId, plan_name } = client.subscriptionData
  const owner = db.Professionals.findOne(professionalId)!
  const values = { plan: plan_name ?? '', end: endInText(client), ...lossOf(client) }
  return { client, owner, values }
}

function tellOwner(clientId: string, news: PlanChange, price?: Price) {
  const { client, owner, values } = partiesOf(clientId)
  const who = nameForTeam(client)
  writeToOwner(owner, letter(`planForOwner.${news}`, { ...values, who, price }, recordOf(client)))
}

function tellClient(clientId: string, news: PlanChange | 'begins' | 'closed', price?: Price) {
  const { client, owner, values } = partiesOf(clientId)
  const who = businessName(owner)
  writeTo(client, letter(`planForClient.${news}`, { ...values, who, price }, '/mi-suscripcion'))
}

/**
 * Tells the owner about a change of the client's plan if the client has made it. Otherwise, tells the client. `price`:
 * the next payment, if the plan is another one now.
 */
export const tellPlanNews = (clientId: string, news: PlanChange, isByClient: boolean, price?: Price) =>
  (isByClient ? tellOwner : tellClient)(clientId, news, price)

/** Tells the client that the service of the plan begins. The paid period starts now. */
export const tellServiceStart = (clientId: string) => tellClient(clientId, 'begins')

/** Tells the client that everything in the plan ends at once, even if there is paid time left. */
export const tellClosing = (clientId: string) => tellClient(clientId, 'closed')
