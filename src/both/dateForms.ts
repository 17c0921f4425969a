import type { Language } from './contract/core'

const list = (names: string) => names.split(' ')
const NAMES: Record<Language, { months: string[]; weekdays: string[] }> = {
  es: {
    months: list('Enero Febrero Marzo Abril Mayo Junio Julio Agosto Septiembre Octubre Noviembre Diciembre'),
    weekdays: list('Domingo Lunes Martes Miércoles Jueves Viernes Sábado'),
  },
  en: {
    months: list('January February March April May June July August September October November December'),
    weekdays: list('Sunday Monday Tuesday Wednesday Thursday Friday Saturday'),
  },
}

/** A point in time, or a calendar day as text (`2027-01-31`), which is the same in every time zone. */
export type Dated = string | Date | null | undefined

/** Returns a date whose UTC fields, such as `getUTCHours`, have the local time of the time zone. */
const toLocalTime = (date: Dated, timeZone?: string) => {
  if (!(date instanceof Date)) return new Date(date ? `${date}T00:00Z` : NaN)
  if (!timeZone || Number.isNaN(+date)) return new Date(+date - date.getTimezoneOffset() * 60_000)
  return new Date(`${date.toLocaleString('sv', { timeZone })}Z`)
}

/** Returns the city of a time zone: "Madrid" for "Europe/Madrid". */
export const placeOf = (zone: string) => zone.split('/').at(-1)!.replaceAll('_', ' ')

const padded = (figure: number) => String(figure).padStart(2, '0')

/** Returns functions that format dates in a language. Default for `timeZone`: the time zone of this device. */
export function datesIn(language: Language, timeZone?: string) {
  const { months, weekdays } = NAMES[language]
  const formatWith = (write: (shown: Date) => string) => (date: Dated) => {
    const shown = toLocalTime(date, timeZone)
    return Number.isNaN(+shown) ? '' : write(shown)
  }
  const nameOfMonth = (shown: Date) => months[shown.getUTCMonth()]!
  const nameOfDay = (shown: Date) => weekdays[shown.getUTCDay()]!
  const monthInText = (shown: Date) => {
    const name = nameOfMonth(shown).slice(0, 3)
    return language === 'es' ? name.toLowerCase() : name
  }

  const hour = formatWith(shown => `${padded(shown.getUTCHours())}:${padded(shown.getUTCMinutes())}`)
  const shortDay = formatWith(shown =>
    [padded(shown.getUTCDate()), padded(shown.getUTCMonth() + 1), shown.getUTCFullYear()].join('/'),
  )
  const longDay = formatWith(
    shown => `${nameOfDay(shown)}, ${shown.getUTCDate()} ${monthInText(shown)} ${shown.getUTCFullYear()}`,
  )
  /** Changes a formatted date for use inside a sentence, where Spanish weekdays are written in lower case. */
  const inSentence = (text: string) =>
    language === 'es' ? text.charAt(0).toLowerCase() + text.slice(1) : text
  return {
    /** 14:30 */
    hour,
    /** 25/12/2026 */
    shortDay,
    /** 25/12/2026 14:30 */
    shortMoment: (moment: Dated) => `${shortDay(moment)} ${hour(moment)}`.trim(),
    /** Viernes, 25 dic 2026 */
    longDay,
    /**
     * "viernes, 25 dic 2026". For sentences, above all about payments and deadlines: it names the month, because
     * "08/01/2027" is 1 August for some English readers.
     */
    dayInText: (date: Dated) => inSentence(longDay(date)),
    /** Viernes, 25 dic 2026, 14:30 */
    longMoment: (moment: Dated) => [longDay(moment), hour(moment)].filter(Boolean).join(', '),
    /** 25 dic */
    dayAndMonth: formatWith(shown => `${shown.getUTCDate()} ${monthInText(shown)}`),
    /** Diciembre 2026 */
    month: formatWith(shown => `${nameOfMonth(shown)} ${shown.getUTCFullYear()}`),
    /** Dic 2026 */
    shortMonth: formatWith(shown => `${nameOfMonth(shown).slice(0, 3)} ${shown.getUTCFullYear()}`),
    /** Viernes */
    weekday: formatWith(nameOfDay),
    inSentence,
  }
}
