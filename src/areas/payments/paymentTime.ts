import { formatShortDay, formatShortMoment } from '@/core/helpers/dateTime'
import { dayOf, fromSeconds, type Day } from '@/core/helpers/days'

/**
 * Formats the date and time of a payment. `created` is in seconds, and `day` is the date in the time zone of the
 * business. If the payment has another date in the user's time zone, only `day` is shown, without the time.
 */
export const formatPaymentTime = ({ created, day }: { readonly created: number; readonly day: string }) => {
  const moment = fromSeconds(created)
  return dayOf(moment) === day ? formatShortMoment(moment) : formatShortDay(day as Day)
}
