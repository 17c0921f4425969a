let ahead = 0
const listeners = new Set<() => void>()

export const now = () => new Date(Date.now() + ahead)

/** Sets the clock, which goes on running from there; null sets it back to the machine's. */
export const setNow = (date: Date | null) => {
  ahead = date ? date.getTime() - Date.now() : 0
  for (const listener of listeners) listener()
}

export const onClockSet = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
