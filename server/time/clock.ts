let ahead = 0
const listeners = new Set<() => void>()

export const now = () => new Date(Date.now() + ahead)

/** For questions that are asked live: all who ask one within the same minute share its answer. */
export const thisMinute = () => new Date(Math.floor(now().getTime() / 60_000) * 60_000)

/** Sets the clock, which goes on running from there; null sets it back to the machine's. */
export const setNow = (date: Date | null) => {
  ahead = date ? date.getTime() - Date.now() : 0
  for (const listener of listeners) listener()
}

export const onClockSet = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
