import dayjs, { type ConfigType, type Dayjs } from 'dayjs'
import advancedFormat from 'dayjs/plugin/advancedFormat'
import utc from 'dayjs/plugin/utc'
import { shallowRef } from 'vue'
import { ENGLISH, SPANISH } from './dateNames'
import { dayAfter, dayOf, today, type Day } from './days'

dayjs.extend(utc)
dayjs.extend(advancedFormat)
for (const names of [SPANISH, ENGLISH])
  dayjs.locale(names as Parameters<typeof dayjs.locale>[0], undefined, true)

/** The language of month and weekday names. What was formatted with it is redrawn when it changes. */
const names = shallowRef(SPANISH.name)

export const momentLang = (lang?: string) => {
  names.value = (lang === 'en' ? ENGLISH : SPANISH).name
  dayjs.locale(names.value)
}

type Value = ConfigType
const print = (date: Dayjs, pattern: string) =>
  date.isValid() ? date.locale(names.value).format(pattern) : ''
// The library takes an absent value for this very moment.
const local = (value: Value, pattern: string) => print(dayjs(value ?? null), pattern)

/** Prints a moment as the clocks show it where the reader is. */
const locally = (pattern: string) => (moment?: Value) => local(moment, pattern)
/**
 * Prints a calendar day, which is the same everywhere. A moment must say whose day is meant:
 * `formatDate(dayOf(createdAt))` for the reader's, `formatDate(storedDay(birthdate))` for a stored day.
 */
const daily = (pattern: string) => (day?: Day | null) => print(dayjs.utc(day ?? null), pattern)
const fromSeconds = (format: (value?: Value) => string) => (seconds?: number | null) =>
  format(seconds && seconds * 1000)

const monthLetters = (value: Value) => local(value, 'MMMM').slice(0, 3).toLowerCase()
const weekday = (value: Value) => local(value, 'dddd').toLowerCase()

export const messageTimestamp = (value?: Value) => {
  if (!value) return undefined
  const isEarlierDay = dayOf(dayjs(value).toDate()) < today()
  return local(value, isEarlierDay ? 'MMMM Do, YYYY hh:mm a' : 'hh:mm a')
}

// These three are how screens write dates; the others are for places that want another form.
export const formatDate = daily('DD-MM-YYYY')
export const formatDateTimeZone = locally('DD-MM-YYYY')
export const formatDateTime = locally('DD-MM-YYYY HH:mm')

export const formatDate2 = daily('YYYY-MM-DD')
export const formatDate3 = locally('DD/MM/YYYY')
export const formatDateMetricPhotos = daily('DD/MM/YYYY')
export const formatDate4 = daily('DD/MM')
export const formatDate5 = daily('DD/MM/YYYY')
export const formatHour = locally('HH:mm')
export const formatTextMonth = daily('DD MMMM')
export const formatTextMonthTimeZone = locally('DD MMMM')
export const formatTextDayMonthShort = locally('D MMM')
export const formatTextTwoDigitDayMonthShort = locally('DD MMM')
export const formatTextTwoDigitDayMonthYearShort = locally('DD MMM YY')
export const formatTextMonthYearShort = locally('MMM YY')
export const formatTextMonthWithTime = locally('DD MMMM HH:mm')
export const formatTextMonthTextDayWithTime = (value: Value) =>
  local(value, `[${weekday(value)}], DD [${monthLetters(value)}]  - HH:mm`)
export const formatTextMonthTextDayWithoutTime = (value: Value) =>
  local(value, `DD [${monthLetters(value)}] YY`)
export const formatTextMonthTextDayWithLongText = (value: Value) =>
  local(value, `[${weekday(value)}], DD [${monthLetters(value)}] YY`)
export const formatTextOnlyMonth = daily('MMMM')
export const formatTextMonthFromTimestamp = fromSeconds(formatTextMonthTimeZone)
export const formatDateTimeFromTimestamp = fromSeconds(formatDateTime)
export const dateHelper = fromSeconds(formatDateTimeZone)
export const formatTextMonthYear = daily('DD MMMM YYYY')
export const formatWeekday = weekday
export const formatTextMonth2 = locally('dddd D MMMM')
export const formatFullDateMonthShortLower = (value: Value) => local(value, 'dddd, D MMM YYYY').toLowerCase()
export const formatDateMonthString = daily('MMMM YYYY')
export const formatDateMonthStringShort = daily('MMM YYYY')
export const formatYear = daily('YYYY')
/** A key for sorting by day. */
export const orderFormatDate = (day?: Day | null) => daily('YYYYMMDD')(day) || undefined
export const formatDay = daily('D')
export const formatDayTextShort = daily('ddd')
export const formatDateFullString = locally('dddd D MMMM YYYY')
/** "miércoles, 23 de diciembre" */
export const formatDayInWords = (value: Value) =>
  names.value === ENGLISH.name
    ? local(value, 'dddd, D MMMM')
    : local(value, 'dddd, D [de] MMMM').toLowerCase()
/** "miércoles 23 de diciembre a las 09:12" */
export const formatMomentInWords = (value: Value) =>
  local(value, names.value === ENGLISH.name ? 'dddd D MMMM [at] HH:mm' : 'dddd D [de] MMMM [a las] HH:mm')

const HOUR = 3_600_000
export const dateCountdown = (value: Value) => {
  const left = Math.max(0, dayjs(value ?? null).valueOf() - Date.now())
  if (Number.isNaN(left)) return ''
  return `${Math.floor(left / (24 * HOUR))} dias ${Math.floor((left % (24 * HOUR)) / HOUR)} horas`
}

export const getDurationString = (minutes?: number | string) => {
  const whole = Math.trunc(Number.parseFloat(String(minutes)))
  return Number.isNaN(whole) ? '' : `${Math.trunc(whole / 60)}h ${whole % 60}min`
}

export const isPastDate = (value: Value) => dayOf(dayjs(value).toDate()) < today()
/** The earliest day that the date inputs of the session packs accept. */
export const getTodayMinDate = () => dayAfter(today())
