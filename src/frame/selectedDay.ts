import { computed } from 'vue'
import type { Day } from '@/core/helpers/days'
import { useToday } from '@/core/helpers/useNow'
import { sessionKey } from '@/core/session'

/** The day that a client has selected. The screens for meals and for sessions show the same day. */
export const selectedDay = sessionKey<Day>('selectedDay')

/**
 * Returns the selected day, or today until the user selects a day. Today also changes on a page that is open overnight.
 */
export const useSelectedDay = () => {
  const today = useToday()
  return computed({ get: () => selectedDay.value ?? today.value, set: day => selectedDay.set(day) })
}
