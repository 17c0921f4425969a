/** The Spanish letters of the weekdays, beginning with Sunday like `Date.getDay`. */
export const DAY_LETTERS = ['D', 'L', 'M', 'X', 'J', 'V', 'S']

/** The maximum number of days in a series: one year. */
export const MOST_DAYS = 366

/** The format of the texts that `repetitionText` returns. */
export const REPETITION = /^[DLMXJVS](,[DLMXJVS]){0,6} hasta \d\d\/\d\d\/\d{4}$/

/** Returns the stored text of a series: its weekdays and its last day, such as "L,X hasta 05/11/2024". */
export const repetitionText = (weekDays: readonly (boolean | null | undefined)[], lastDay: string) =>
  `${DAY_LETTERS.filter((_, number) => weekDays[number]).join(',')} hasta ${lastDay.split('-').reverse().join('/')}`
