import { onScopeDispose, ref } from 'vue'
import { today } from '@/core/helpers/days'

/** The present day, also on a phone whose app stays open overnight. */
export const useToday = () => {
  const day = ref(today())
  const look = () => (day.value = today())
  const timer = setInterval(look, 60_000)
  document.addEventListener('visibilitychange', look)
  onScopeDispose(() => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', look)
  })
  return day
}
