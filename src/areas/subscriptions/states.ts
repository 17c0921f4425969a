import { lastDayToPayOf } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import { formatShortDay } from '@/core/helpers/dateTime'
import { startOfDay, type Day } from '@/core/helpers/days'
import { t, type TextKey } from '@/i18n'

export type Subscription = Client['subscriptionData']
export type ChipColor = 'ok' | 'warning' | 'neutral' | 'error' | 'attention'
type Chip = readonly [color: ChipColor, key: TextKey]

/** The color and text for each state of a subscription. Some states have another text for clients. */
const CHIPS: { readonly [state: string]: readonly [forTrainers: Chip, forClients?: Chip] } = {
  running: [
    ['ok', 'team.ACTIVE'],
    ['ok', 'clients.clientside.moreinfo.ACTIVE'],
  ],
  ending: [
    ['warning', 'clients.table.FINISH'],
    ['warning', 'clients.clientside.moreinfo.ENDS'],
  ],
  activeGuest: [
    ['neutral', 'clients.table.INVITE'],
    ['neutral', 'clients.clientside.moreinfo.INVITED'],
  ],
  incomplete: [['error', 'clients.table.PAYINCOMPLETE']],
  issue: [['error', 'clients.table.PAYNOT']],
  past_due: [
    ['error', 'clients.table.ERROR'],
    ['error', 'clients.table.PAYNOT'],
  ],
  canceled: [
    ['error', 'clients.managesubs.CANCEL'],
    ['neutral', 'clients.clientside.moreinfo.ENDED'],
  ],
  incomplete_expired: [
    ['error', 'clients.table.ERROR'],
    ['neutral', 'clients.clientside.moreinfo.ENDED'],
  ],
}

const stateOf = ({ status, cancel_at_period_end: isEnding }: Subscription): string => {
  if (status !== 'active' && status !== 'trialing') return status ?? ''
  return isEnding ? 'ending' : 'running'
}

/** Returns the end of the paid period or, if a renewal was not paid, the last day on which the client can still pay. */
export const endDateOf = (subscription: Subscription) => {
  const lastDay = lastDayToPayOf(subscription)
  return lastDay ? startOfDay(lastDay as Day) : subscription.current_period_end
}

/** Returns the label of a subscription. An unknown status is shown unchanged, without a color. */
export const statusHelper = (
  subscription: Subscription,
  isForClient = false,
): { color?: ChipColor; text: string } => {
  const state = stateOf(subscription)
  const [forTrainers, forClients = forTrainers] = CHIPS[state] ?? []
  const chip = isForClient ? forClients : forTrainers
  if (!chip) return { text: state }
  const { current_period_end: end } = subscription
  if (state === 'ending' && !end) return { color: 'warning', text: t('clients.table.CANCELDAY') }
  return {
    color: chip[0],
    text: t(chip[1]) + (state === 'ending' ? formatShortDay(end) : ''),
  }
}
