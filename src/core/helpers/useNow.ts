import { computed, onScopeDispose, shallowRef } from 'vue'
import { dayOf, lookWhichDay } from './days'

/** Does something whenever the page is turned to again, or away from. */
export const onVisibility = (look: () => void) => {
  document.addEventListener('visibilitychange', look)
  onScopeDispose(() => document.removeEventListener('visibilitychange', look))
}

const followClock = (look: () => void) => {
  const timer = setInterval(look, 10_000)
  onVisibility(look)
  onScopeDispose(() => clearInterval(timer))
}

/** For as long as the application runs. */
export const followToday = () => followClock(lookWhichDay)

/** The present moment: what depends on the clock changes while the screen stays open. */
export const useNow = () => {
  const now = shallowRef(new Date())
  followClock(() => (now.value = new Date()))
  return now
}

export const useToday = () => {
  const now = useNow()
  return computed(() => dayOf(now.value))
}
