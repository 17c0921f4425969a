import { computed, onScopeDispose, shallowRef } from 'vue'
import { dayOf, updateToday } from './days'

/** Calls a function whenever the page becomes visible or hidden. */
export const onVisibility = (callback: () => void) => {
  document.addEventListener('visibilitychange', callback)
  onScopeDispose(() => document.removeEventListener('visibilitychange', callback))
}

/** Calls a function every 10 seconds, and when the page becomes visible. */
const followClock = (callback: () => void) => {
  const timer = setInterval(callback, 10_000)
  onVisibility(callback)
  onScopeDispose(() => clearInterval(timer))
}

/** Keeps `today()` up to date for as long as the application runs. */
export const followToday = () => followClock(updateToday)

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
