import type { Client } from '@/both/contract/clients'
import { formatTextTwoDigitDayMonthShort } from '@/core/helpers/dateTime'
import { t, type TextKey } from '@/i18n'

const OTHERS: Record<string, [color: string, key: TextKey]> = {
  activeGuest: ['neutral', 'clients.clientside.moreinfo.INVITED'],
  issue: ['error', 'clients.table.PAYNOT'],
  incomplete: ['error', 'clients.table.PAYINCOMPLETE'],
  past_due: ['error', 'clients.table.PAYNOT'],
  canceled: ['neutral', 'clients.clientside.moreinfo.ENDED'],
  incomplete_expired: ['neutral', 'clients.clientside.moreinfo.ENDED'],
}

/** How the own subscription stands, in a word. */
export const statusHelper = (subscription: Client['subscriptionData']) => {
  const { status = '', cancel_at_period_end: isEnding, current_period_end: end } = subscription
  if (status !== 'active' && status !== 'trialing') {
    const [color, key] = OTHERS[status] ?? []
    return key && { color, text: t(key) }
  }
  if (!isEnding) return { color: 'ok', text: t('clients.clientside.moreinfo.ACTIVE') }
  const text = t('clients.clientside.moreinfo.ENDS') + formatTextTwoDigitDayMonthShort(end)
  return { color: 'warning', text }
}
