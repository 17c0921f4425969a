import { computed, onScopeDispose, shallowRef } from 'vue'
import { dayOf, lookWhichDay } from './days'

/** Calls a function whenever the page becomes visible or hidden. */
export const onVisibility = (look: () => void) => {
  document.addEventListener('visibilitychange', look)
  onScopeDispose(() => document.removeEventListener('visibilitychange', look))
}

/** Calls a function every 10 seconds, and when the page becomes visible. */
const followClock = (look: () => void) => {
  const timer = setInterval(look, 10_000)
  onVisibility(look)
  onScopeDispose(() => clearInterval(timer))
}

/** Keeps `today()` up to date for as long as the application runs. */
export const followToday = () => followClock(lookWhichDay)

/** The current time, updated every 10 seconds while the component exists. */
export const useNow = () => {
  const now = shallowRef(new Date())
  followClock(() => (now.value = new Date()))
  return now
}

export const useToday = () => {
  const now = useNow()
  return computed(() => dayOf(now.value))
}
