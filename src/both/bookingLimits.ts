import type { Professional } from './contract/core'

type Business = Pick<Professional, 'bookingPreferences'>

const MINUTE = 60_000
const before = (start: Date, minutes: unknown) => new Date(start.getTime() - (Number(minutes) || 0) * MINUTE)

/** Until when clients can book what begins then; until it begins, where the business has set no limit. */
export const bookingEnds = ({ bookingPreferences = {} }: Business, start: Date) => {
  const { limitTimeToSchedule, minutesLimitSchedule } = bookingPreferences
  return before(start, limitTimeToSchedule ? minutesLimitSchedule : 0)
}

/** Until when clients can cancel what begins then, where the business has set a limit. */
export const cancellationEnds = ({ bookingPreferences = {} }: Business, start: Date) => {
  const { limitTimeToCancel, minutesLimitCancel } = bookingPreferences
  return limitTimeToCancel ? before(start, minutesLimitCancel) : undefined
}
