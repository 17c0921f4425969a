import { computed, onScopeDispose, shallowRef } from 'vue'
import { dayOf } from './days'

/** The present moment: what depends on the clock changes while the screen stays open. */
export const useNow = () => {
  const now = shallowRef(new Date())
  const look = () => (now.value = new Date())
  const timer = setInterval(look, 10_000)
  document.addEventListener('visibilitychange', look)
  onScopeDispose(() => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', look)
  })
  return now
}

export const useToday = () => {
  const now = useNow()
  return computed(() => dayOf(now.value))
}
