import type { Professional } from '@/both/contract/core'
import { formatShortDay } from '@/core/helpers/dateTime'
import { t } from '@/i18n'

export const clientCountOf = ({ calculatedClients }: Professional) =>
  (calculatedClients?.activeClientsPay ?? 0) + (calculatedClients?.activeClientsGuest ?? 0)

export const lastActivityOf = ({ subscriptionData }: Professional) =>
  formatShortDay(subscriptionData?.lastActivity) || t('team.NEVER')

/** Returns the average percentage of planned tasks that the clients of a team member complete. */
export const complianceOf = ({ subscriptionData }: Professional) => [
  { label: t('team.WEEKLY'), percentage: subscriptionData?.compliance?.week ?? 0 },
  { label: t('team.MONTHLY'), percentage: subscriptionData?.compliance?.month ?? 0 },
]
