import { timeZone } from '@/areas/agenda'
import type { Appointment } from '@/both/contract/appointments'
import { datesIn, placeOf } from '@/both/dateForms'
import type { Day } from '@/core/helpers/days'

/** Returns the city in the name of a time zone, such as "Madrid". Undefined if the user is in the same time zone. */
export const placeElsewhere = (zone?: string) => (zone && zone !== timeZone() ? placeOf(zone) : undefined)

/** Formats the time in a time zone, such as "18:00". */
export const hourIn = (zone: string, date: Date) => datesIn('es', zone).hour(date)

/** Formats a date as 2027-01-31, which is the Swedish format. */
const dayIn = (zone: string | undefined, moment: Date) =>
  new Intl.DateTimeFormat('sv', { timeZone: zone, dateStyle: 'short' }).format(moment) as Day

/** The first and last day of an appointment offer, in the time zone of the offer. */
export const offeredDays = ({
  date: { dates },
  timeZone: zone,
}: Pick<Appointment, 'timeZone'> & { date: Pick<Appointment['date'], 'dates'> }) => ({
  start: dayIn(zone, dates.startDate),
  end: dayIn(zone, dates.endDate),
})
