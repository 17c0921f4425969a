import { computed } from 'vue'
import { fullName } from '@/both/people'
import { Clients } from '@/collections'
import { subscribe } from '@/core/connection'
import { startOfDay, today } from '@/core/helpers/days'
import { peopleText } from '@/areas/sharing'

/** The maximum number of client names in texts about the followers of a program. */
export const MAX_NAMES = 12

/**
 * Returns a text with the names of the clients who have the program in their calendar, today or later. The text is
 * empty while the clients are loading, and undefined if no client has the program.
 */
export const useFollowers = (programId: () => string | undefined) => {
  const subscription = subscribe('clientsMassiveUnasign', () => {
    const unassignId = programId()
    const from = { day: today(), date: startOfDay(today()) }
    const filter = { type: 'program' as const, ...from, selectedTags: [], _selectedIds: [] }
    return unassignId ? [{ ...filter, unassignId, limit: MAX_NAMES }] : undefined
  })
  return computed(() => {
    const count = subscription.count('clientsAllCount')
    if (count) return peopleText(count, subscription.find(Clients).map(fullName), MAX_NAMES)
    return !programId() || subscription.ready ? undefined : ''
  })
}
