import { computed } from 'vue'
import type { Day } from '@/core/helpers/days'
import { useToday } from '@/core/helpers/useNow'
import { sessionKey } from '@/core/session'

/** The day that a client has selected. It stays the same for meals and sessions. */
export const selectedDay = sessionKey<Day>('selectedDay')

/** The selected day. Until the user selects one, it is today, also on a page that was open overnight. */
export const useSelectedDay = () => {
  const today = useToday()
  return computed({ get: () => selectedDay.value ?? today.value, set: day => selectedDay.set(day) })
}
