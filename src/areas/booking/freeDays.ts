import { ref, shallowRef } from 'vue'
import { callQuietly } from '@/core/connection'
import { dayAfter, dayOf, startOfDay, weekOf, type Day } from '@/core/helpers/days'

const DAYS_PER_REQUEST = 28

/** Loads which days of an appointment offer have no free hour. Each request covers four weeks. */
export const useFreeDays = (appointmentId: string) => {
  const full = shallowRef<ReadonlySet<Day>>(new Set())
  const known = new Set<Day>()
  const isSearching = ref(false)

  /** Loads four weeks from the given day, up to the last day of the offer. Returns the first free day. */
  const loadFrom = async (first: Day, last: Day) => {
    const days = Array.from({ length: DAYS_PER_REQUEST }, (_, at) => dayAfter(first, at)).filter(
      day => day <= last,
    )
    const free = await callQuietly('getFreeDays', {
      _appointment: { _id: appointmentId },
      _dates: days.map(startOfDay),
    })
    const open = new Set(free.map(date => dayOf(date)))
    for (const day of days) known.add(day)
    full.value = new Set([...full.value, ...days].filter(day => !open.has(day)))
    return days.find(day => open.has(day))
  }

  return {
    full,
    isSearching,
    /** Searches the whole period of the offer for the first day with a free hour. */
    async findFirstFreeDay(first: Day, last: Day) {
      isSearching.value = true
      try {
        for (let from = first; from <= last; from = dayAfter(from, DAYS_PER_REQUEST)) {
          const free = await loadFrom(from, last)
          if (free) return free
        }
        return undefined
      } finally {
        isSearching.value = false
      }
    },
    /** Makes sure that the week of `day` is loaded, so that the calendar can mark days without a free hour. */
    async loadWeekOf(day: Day, first: Day, last: Day) {
      const unknown = weekOf(day).find(each => each >= first && each <= last && !known.has(each))
      if (unknown) await loadFrom(unknown, last)
    },
    /** Marks a day as full or free after its hours were loaded. */
    note(day: Day, isFull: boolean) {
      const others = [...full.value].filter(each => each !== day)
      full.value = new Set(isFull ? [...others, day] : others)
    },
  }
}
