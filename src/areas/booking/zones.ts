import { timeZone } from '@/areas/agenda'
import { datesIn } from '@/both/dateForms'

/** "Europe/Madrid" is known as Madrid. */
export const placeOf = (zone: string) => zone.split('/').at(-1)!.replaceAll('_', ' ')

/** Where hours are meant, unless the reader is there. */
export const placeElsewhere = (zone?: string) => (zone && zone !== timeZone() ? placeOf(zone) : undefined)

/** As 18:00. */
export const hourIn = (zone: string, date: Date) => datesIn('es', zone).hour(date)
