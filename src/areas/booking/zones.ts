import { timeZone } from '@/areas/agenda'
import type { Appointment } from '@/both/contract/appointments'
import { datesIn, placeOf } from '@/both/dateForms'
import type { Day } from '@/core/helpers/days'

/** Where hours are meant, unless the reader is there. */
export const placeElsewhere = (zone?: string) => (zone && zone !== timeZone() ? placeOf(zone) : undefined)

/** As 18:00. */
export const hourIn = (zone: string, date: Date) => datesIn('es', zone).hour(date)

/** The Swedish write a day as 2027-01-31. */
const dayIn = (zone: string | undefined, moment: Date) =>
  new Intl.DateTimeFormat('sv', { timeZone: zone, dateStyle: 'short' }).format(moment) as Day

/** The first and the last day of an offer, where it was made. */
export const offeredDays = ({
  date: { dates },
  timeZone: zone,
}: Pick<Appointment, 'timeZone'> & { date: Pick<Appointment['date'], 'dates'> }) => ({
  start: dayIn(zone, dates.startDate),
  end: dayIn(zone, dates.endDate),
})
