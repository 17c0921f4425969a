import type { Professional } from '@/both/contract/core'
import { formatShortDay } from '@/core/helpers/dateTime'
import { t } from '@/i18n'

export const clientCountOf = ({ calculatedClients }: Professional) =>
  (calculatedClients?.activeClientsPay ?? 0) + (calculatedClients?.activeClientsGuest ?? 0)

export const lastActivityOf = ({ subscriptionData }: Professional) =>
  formatShortDay(subscriptionData?.lastActivity) || t('team.NEVER')

/** Returns how much of their plan the member's clients complete on average, in percent. */
export const complianceOf = ({ subscriptionData }: Professional) => [
  { label: t('team.WEEKLY'), percentage: subscriptionData?.compliance?.week ?? 0 },
  { label: t('team.MONTHLY'), percentage: subscriptionData?.compliance?.month ?? 0 },
]
