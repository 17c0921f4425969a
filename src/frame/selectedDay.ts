import { computed } from 'vue'
import type { Day } from '@/core/helpers/days'
import { useToday } from '@/core/helpers/useNow'
import { sessionKey } from '@/core/session'

/** The day that a client looks at, among meals as among sessions. */
export const selectedDay = sessionKey<Day>('selectedDay')

/** Until a day is chosen it is today, also on a phone that lay open overnight. */
export const useSelectedDay = () => {
  const today = useToday()
  return computed({ get: () => selectedDay.value ?? today.value, set: day => selectedDay.set(day) })
}
