import { formatShortDay, formatShortMoment } from '@/core/helpers/dateTime'
import { dayOf, fromSeconds, type Day } from '@/core/helpers/days'

/**
 * Returns the date and time of a payment. `day` is its date in the time zone of the business. If the date differs in
 * the reader's time zone, the time is left out.
 */
export const paymentMoment = ({ created, day }: { readonly created: number; readonly day: string }) => {
  const moment = fromSeconds(created)
  return dayOf(moment) === day ? formatShortMoment(moment) : formatShortDay(day as Day)
}
