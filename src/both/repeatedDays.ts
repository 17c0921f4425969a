/** From Sunday, as `Date` counts them. */
export const DAY_LETTERS = ['D', 'L', 'M', 'X', 'J', 'V', 'S']

/** Of a series, for a year. */
export const MOST_DAYS = 366

export const REPETITION = /^[DLMXJVS](,[DLMXJVS]){0,6} hasta \d\d\/\d\d\/\d{4}$/

/** How a series is stored: the letters of its weekdays, and its last day, as "L,X hasta 05/11/2024". */
export const repetitionText = (weekDays: readonly (boolean | null | undefined)[], lastDay: string) =>
  `${DAY_LETTERS.filter((_, number) => weekDays[number]).join(',')} hasta ${lastDay.split('-').reverse().join('/')}`
