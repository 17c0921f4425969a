import dayjs, { type ConfigType, type Dayjs } from 'dayjs'
import utc from 'dayjs/plugin/utc'
import { computed } from 'vue'
import { currentLanguage } from '@/i18n'
import { ENGLISH, SPANISH } from './dateNames'
import type { Day } from './days'

dayjs.extend(utc)
for (const names of [SPANISH, ENGLISH])
  dayjs.locale(names as Parameters<typeof dayjs.locale>[0], undefined, true)

/** Of months and weekdays, in the language of the texts around them. */
const names = computed(() => (currentLanguage.value === 'en' ? ENGLISH : SPANISH).name)

type Value = ConfigType
const print = (date: Dayjs, pattern: string) =>
  date.isValid() ? date.locale(names.value).format(pattern) : ''
// The library takes an absent value for this very moment.
const local = (value: Value, pattern: string) => print(dayjs(value ?? null), pattern)

/** Prints a moment as the clocks show it where the reader is. */
const locally = (pattern: string) => (moment?: Value) => local(moment, pattern)
/**
 * Prints a calendar day, which is the same everywhere. A moment must say whose day is meant:
 * `formatDayDashed(dayOf(createdAt))` for the reader's, `formatDayDashed(storedDay(birthdate))` for a stored day.
 */
const daily = (pattern: string) => (day?: Day | null) => print(dayjs.utc(day ?? null), pattern)
const fromSeconds = (format: (value?: Value) => string) => (seconds?: number | null) =>
  format(seconds && seconds * 1000)

const monthLetters = (value: Value) => local(value, 'MMMM').slice(0, 3).toLowerCase()

// These three are how screens write dates; the others are for places that want another form.
export const formatDayDashed = daily('DD-MM-YYYY')
export const formatDateDashed = locally('DD-MM-YYYY')
export const formatDateTime = locally('DD-MM-YYYY HH:mm')

export const formatDateSlashed = locally('DD/MM/YYYY')
export const formatDayAndMonth = daily('DD/MM')
export const formatDaySlashed = daily('DD/MM/YYYY')
export const formatHour = locally('HH:mm')
export const formatTextMonth = daily('DD MMMM')
export const formatTextMonthTimeZone = locally('DD MMMM')
export const formatTextDayMonthShort = locally('D MMM')
export const formatTextTwoDigitDayMonthShort = locally('DD MMM')
export const formatTextTwoDigitDayMonthYearShort = locally('DD MMM YY')
export const formatTextMonthTextDayWithoutTime = (value: Value) =>
  local(value, `DD [${monthLetters(value)}] YY`)
export const formatTextOnlyMonth = daily('MMMM')
export const formatTextMonthFromTimestamp = fromSeconds(formatTextMonthTimeZone)
export const formatDateTimeFromTimestamp = fromSeconds(formatDateTime)
export const dateHelper = fromSeconds(formatDateDashed)
export const formatTextMonthYear = daily('DD MMMM YYYY')
export const formatWeekday = (value: Value) => local(value, 'dddd').toLowerCase()
export const formatWeekdayAndMonth = locally('dddd D MMMM')
export const formatFullDateMonthShortLower = (value: Value) => local(value, 'dddd, D MMM YYYY').toLowerCase()
export const formatDateMonthString = daily('MMMM YYYY')
export const formatDateMonthStringShort = daily('MMM YYYY')
export const formatDay = daily('D')
export const formatDateFullString = locally('dddd D MMMM YYYY')
/** "miércoles, 23 de diciembre" */
export const formatDayInWords = (value: Value) =>
  names.value === ENGLISH.name
    ? local(value, 'dddd, D MMMM')
    : local(value, 'dddd, D [de] MMMM').toLowerCase()
/** "miércoles 23 de diciembre a las 09:12" */
export const formatMomentInWords = (value: Value) =>
  local(value, names.value === ENGLISH.name ? 'dddd D MMMM [at] HH:mm' : 'dddd D [de] MMMM [a las] HH:mm')

export const getDurationString = (minutes?: number | string) => {
  const whole = Math.trunc(Number.parseFloat(String(minutes)))
  return Number.isNaN(whole) ? '' : `${Math.trunc(whole / 60)}h ${whole % 60}min`
}
