import { formatShortDay, formatShortMoment } from '@/core/helpers/dateTime'
import { dayOf, fromSeconds, type Day } from '@/core/helpers/days'

/** What happened to money has the day that it had for the business, and its hour where it is the reader's day, too. */
export const paymentMoment = ({ created, day }: { readonly created: number; readonly day: string }) => {
  const moment = fromSeconds(created)
  return dayOf(moment) === day ? formatShortMoment(moment) : formatShortDay(day as Day)
}
