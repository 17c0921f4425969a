/**
 * Writes dates in the language of the page, in a short or a long format. Mails use the same formats. The functions take
 * a calendar day (`Day`) or a moment (`Date`). A moment is written in the user's time zone. For a birthday, which is a
 * day but stored as a moment, pass `storedDay(birthdate)`.
 */
import { computed } from 'vue'
import { datesIn, type Dated } from '@/both/dateForms'
import { currentLanguage } from '@/i18n'
import type { Day } from './days'

const forms = computed(() => datesIn(currentLanguage.value === 'en' ? 'en' : 'es'))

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
/** "viernes, 25 dic 2026", for sentences */
export const formatDayInText = form('dayInText')
/** Viernes, 25 dic 2026, 14:30 */
export const formatLongMoment = form('longMoment') as (moment?: Date | null) => string
/** 14:30 */
export const formatHour = form('hour') as (moment?: Date | null) => string
/** 24/12/2026 – 23/01/2027 */
export const formatPeriod = (first: Value, last: Value) =>
  [...new Set([first, last].map(formatShortDay))].join(' – ')

/** 25 dic. For places where the year is shown elsewhere, or is clear. */
export const formatDayAndMonth = form('dayAndMonth')
/** Diciembre 2026 */
export const formatMonth = form('month')
/** Dic 2026. For axes and narrow headings. */
export const formatShortMonth = form('shortMonth')
export const formatWeekday = form('weekday')

/** Changes a date for use inside a sentence: Spanish weekdays then begin with a small letter. */
export const inSentence = (text: string) => forms.value.inSentence(text)

/** "1h 30min" */
export const getDurationString = (minutes?: number | string) => {
  const whole = Math.trunc(Number.parseFloat(String(minutes)))
  return Number.isNaN(whole) ? '' : `${Math.trunc(whole / 60)}h ${whole % 60}min`
}
