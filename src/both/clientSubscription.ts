import type { Client } from './contract/clients'

/** Goes on until somebody cancels it. */
export const runsOn = ({ status, cancel_at_period_end }: Client['subscriptionData']) =>
  (status === 'active' || status === 'trialing') && !cancel_at_period_end

/** The end of what is paid, as long as that is ahead. */
export const paidUntil = ({ status, current_period_end: end }: Client['subscriptionData'], now: Date) =>
  status === 'active' && end && end > now ? end : undefined

export const paysOn = (data: Client['subscriptionData']) => !!data.stripeSubscription && runsOn(data)

/** What is paid counts from the day on which the service begins. */
export const waitsForService = ({
  status,
  planActive,
}: Pick<Client['subscriptionData'], 'status' | 'planActive'>) => status === 'active' && planActive === false

const HALF_DAY = 12 * 3_600_000
/** An archiving is planned for noon, and nothing is charged on its day any more. */
export const isChargedBefore = (archivedAt: Date, nextCharge: Date) => +nextCharge < +archivedAt - HALF_DAY
/** A period that ends on that day was a whole one. */
export const cutsShort = (archivedAt: Date, end: Date) => +archivedAt < +end - HALF_DAY

/** Loses something of a plan if it all ends now. */
export const hasTimeLeft = (data: Client['subscriptionData'], now: Date) =>
  runsOn(data) || waitsForService(data) || !!paidUntil(data, now)
