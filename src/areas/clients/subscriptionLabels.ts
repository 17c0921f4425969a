import { runsOn } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { Clients } from '@/collections'
import { formatTextTwoDigitDayMonthShort } from '@/core/helpers/dateTime'
import { t, type TextKey } from '@/i18n'

type Subscription = Client['subscriptionData']

export interface SubscriptionLabel {
  text: string
  /** Without a colour it is no chip. */
  color?: 'ok' | 'warning' | 'neutral' | 'error' | 'attention'
  /** What a click on it does. */
  leadsTo?: 'goToClientInfo' | 'archiveClient'
}

const chip = (color: SubscriptionLabel['color'], key: TextKey, end = ''): SubscriptionLabel => ({
  color,
  text: t(key) + end,
})

const serviceLabels = ({ planActive }: Subscription): SubscriptionLabel[] =>
  planActive === false ? [{ ...chip('warning', 'clients.table.PENDING'), leadsTo: 'goToClientInfo' }] : []

const guestLabels = ({ pendingInvitation, waitingForOfferedPlan }: Subscription) => {
  if (pendingInvitation) return [chip('neutral', 'clients.clientside.information.NOACCESS')]
  const guest = chip('neutral', 'clients.table.INVITE')
  return waitingForOfferedPlan ? [guest, chip('neutral', 'clients.table.PAYPLAN')] : [guest]
}

const endingLabels = (subscription: Subscription, now: Date): SubscriptionLabel[] => {
  const { current_period_end: end, status } = subscription
  const day = formatTextTwoDigitDayMonthShort(end)
  if (end && end < now) {
    const archive = { text: t('clients.table.DELETE'), leadsTo: 'archiveClient' } as const
    return [chip('error', 'clients.table.WHEN', day), archive]
  }
  if (status === 'canceled') return [chip('warning', 'clients.table.CANCELDAY')]
  return [chip('warning', 'clients.table.FINISH', day), ...serviceLabels(subscription)]
}

const PAYMENT_PROBLEMS: Record<string, [color: 'error' | 'attention', key: TextKey][]> = {
  issue: [['error', 'clients.table.PAYNOT']],
  incomplete: [['error', 'clients.table.PAYINCOMPLETE']],
  past_due: [
    ['error', 'clients.table.ERROR'],
    ['attention', 'clients.table.NEWINTENT'],
  ],
}

/** How a subscription stands, in one to two labels. */
export const subscriptionLabels = (subscription: Subscription, now = new Date()): SubscriptionLabel[] => {
  const { status = '', cancel_at_period_end } = subscription
  if (runsOn(subscription)) return [chip('ok', 'team.ACTIVE'), ...serviceLabels(subscription)]
  if (status === 'activeGuest') return guestLabels(subscription)
  if (PAYMENT_PROBLEMS[status]) return PAYMENT_PROBLEMS[status].map(([color, key]) => chip(color, key))
  const isEnding = ['active', 'trialing', 'canceled'].includes(status) && cancel_at_period_end
  return isEnding ? endingLabels(subscription, now) : [{ text: status }]
}

export const getSubscriptionLabelNew = (clientId: string) => {
  const subscription = Clients.findOne(clientId)?.subscriptionData
  return subscription ? subscriptionLabels(subscription) : []
}

/** A guest's place in the plans; everybody else's status. */
export const statusPlan = ({ status, plan_name }: Subscription) => {
  if (status !== 'activeGuest') return status ?? ''
  return t(
    plan_name === 'Añadido' ? 'clients.clientside.information.NOACCESS' : 'clients.tableclients.NOPLAN',
  )
}
