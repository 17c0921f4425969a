/**
 * The clock of the server, which tests can set. `offset` is the difference to the real time, in ms.
 */
let offset = 0
const listeners = new Set<() => void>()

export const now = () => new Date(Date.now() + offset)

/**
 * Returns the beginning of the current minute. Equal live queries that use this time share one result for a whole
 * minute.
 */
export const thisMinute = () => new Date(Math.floor(now().getTime() / 60_000) * 60_000)

/** Sets the clock, which then runs on from this date. null sets it back to the real time. */
export const setNow = (date: Date | null) => {
  offset = date ? date.getTime() - Date.now() : 0
  for (const listener of listeners) listener()
}

export const onClockSet = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Returns noon of the day that is `days` days from now, in the time zone of the server. */
export const daysFromNow = (days: number) => {
  const day = now()
  day.setDate(day.getDate() + days)
  day.setHours(12, 0, 0, 0)
  return day
}
