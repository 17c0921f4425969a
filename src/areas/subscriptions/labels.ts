import { willRenew } from '@/both/clientSubscription'
import { Clients } from '@/collections'
import { formatShortDay } from '@/core/helpers/dateTime'
import { t, type TextKey } from '@/i18n'
import { endDateOf, statusHelper, type ChipColor, type Subscription } from './states'

export interface SubscriptionLabel {
  text: string
  /** Labels without a color are shown as plain text. */
  color?: ChipColor
  /** What happens when the user presses the label. */
  leadsTo?: 'goToClientInfo' | 'archiveClient'
}

const chip = (color: ChipColor, key: TextKey, end = ''): SubscriptionLabel => ({ color, text: t(key) + end })

const serviceLabels = ({ planActive }: Subscription): SubscriptionLabel[] =>
  planActive === false ? [{ ...chip('warning', 'clients.table.PENDING'), leadsTo: 'goToClientInfo' }] : []

const guestLabels = (subscription: Subscription) => {
  if (subscription.pendingInvitation) return [chip('neutral', 'clients.clientside.information.NOACCESS')]
  const guest = statusHelper(subscription)
  return subscription.waitingForOfferedPlan ? [guest, chip('neutral', 'clients.table.PAYPLAN')] : [guest]
}

const endingLabels = (subscription: Subscription, now: Date): SubscriptionLabel[] => {
  const { current_period_end: end, ended_at: endedAt, status } = subscription
  if (end && end < now) {
    const archive = { text: t('clients.table.DELETE'), leadsTo: 'archiveClient' } as const
    return [chip('error', 'clients.table.WHEN', formatShortDay(end)), archive]
  }
  // A canceled plan runs until the end of its period. If the client did not pay, the plan ends earlier (`ended_at`).
  if (status === 'canceled' && !(endedAt && endedAt <= now))
    return [chip('warning', 'clients.table.CANCELDAY')]
  return [statusHelper(subscription), ...serviceLabels(subscription)]
}

/** Returns a label for a renewal whose payment failed. If the client can still pay, the label contains the last day. */
const debtLabel = (subscription: Subscription, now: Date) =>
  subscription.current_period_end && subscription.current_period_end > now
    ? chip('attention', 'clients.table.PAYUNTIL', formatShortDay(endDateOf(subscription)))
    : chip('attention', 'clients.table.NEWINTENT')

/** One or two labels that describe a subscription in lists of clients. */
export const subscriptionLabels = (subscription: Subscription, now = new Date()): SubscriptionLabel[] => {
  const { status = '', cancel_at_period_end } = subscription
  if (willRenew(subscription)) return [statusHelper(subscription), ...serviceLabels(subscription)]
  if (status === 'activeGuest') return guestLabels(subscription)
  if (status === 'issue' || status === 'incomplete') return [statusHelper(subscription)]
  if (status === 'past_due') return [statusHelper(subscription), debtLabel(subscription, now)]
  const isEnding = ['active', 'trialing', 'canceled'].includes(status) && cancel_at_period_end
  return isEnding ? endingLabels(subscription, now) : [statusHelper(subscription)]
}

export const getSubscriptionLabelNew = (clientId: string) => {
  const subscription = Clients.findOne(clientId)?.subscriptionData
  return subscription ? subscriptionLabels(subscription) : []
}

/**
 * Returns the name of the client's plan. For clients without a plan, a Spanish word is stored, which is translated
 * here.
 */
export const planName = ({ plan_name = '' }: Pick<Subscription, 'plan_name'>) => {
  if (plan_name === 'Añadido') return t('clients.clientside.information.NOACCESS')
  return plan_name === 'Invitado' ? t('clients.tableclients.NOPLAN') : plan_name
}
