import type { Professional } from './contract/core'

const MINUTE = 60_000

/** Until when clients can book what begins then; until it begins, where the business has set no limit. */
export const bookingEnds = (
  { bookingPreferences = {} }: Pick<Professional, 'bookingPreferences'>,
  start: Date,
) => {
  const { limitTimeToSchedule, minutesLimitSchedule } = bookingPreferences
  const minutes = limitTimeToSchedule ? Number(minutesLimitSchedule) || 0 : 0
  return new Date(start.getTime() - minutes * MINUTE)
}
