import { computed } from 'vue'
import { datesIn, type Dated } from '@/both/dateForms'
import { currentLanguage } from '@/i18n'
import type { Day } from './days'

/** Dates speak the language of the texts around them. */
const forms = computed(() => datesIn(currentLanguage.value === 'en' ? 'en' : 'es'))

/*
 * Dates have one short form and one long one, here and in mails. Each function takes a calendar day, or a moment, of
 * which it tells the day where the reader is. A birthday is stored as a moment but is a day: `storedDay(birthdate)`.
 */
type Value = Day | Date | null | undefined
const form =
  (name: Exclude<keyof ReturnType<typeof datesIn>, 'inSentence'>) =>
  (value: Value): string =>
    forms.value[name](value as Dated)

/** 25/12/2026 */
export const formatShortDay = form('shortDay')
/** 25/12/2026 14:30 */
export const formatShortMoment = form('shortMoment') as (moment?: Date | null) => string
/** Viernes, 25 dic 2026 */
export const formatLongDay = form('longDay')
/** Viernes, 25 dic 2026, 14:30 */
export const formatLongMoment = form('longMoment') as (moment?: Date | null) => string
/** 14:30 */
export const formatHour = form('hour') as (moment?: Date | null) => string
/** 24/12/2026 – 23/01/2027 */
export const formatPeriod = (first: Value, last: Value) =>
  [...new Set([first, last].map(formatShortDay))].join(' – ')

/** 25 dic, where the year stands beside it, or is plain. */
export const formatDayAndMonth = form('dayAndMonth')
/** Diciembre 2026, over what belongs to a month. */
export const formatMonth = form('month')
/** Dic 2026, on axes and where a heading has little room. */
export const formatShortMonth = form('shortMonth')
export const formatWeekday = form('weekday')

/** "el viernes, 25 dic 2026": what begins with a weekday, within a sentence. */
export const inSentence = (text: string) => forms.value.inSentence(text)

export const getDurationString = (minutes?: number | string) => {
  const whole = Math.trunc(Number.parseFloat(String(minutes)))
  return Number.isNaN(whole) ? '' : `${Math.trunc(whole / 60)}h ${whole % 60}min`
}
