import { computed } from 'vue'
import { fullName } from '@/both/people'
import { Clients } from '@/collections'
import { subscribe } from '@/core/connection'
import { startOfDay, today } from '@/core/helpers/days'
import { peopleText } from '@/areas/sharing'

/** So many are named, the others counted. */
export const NAMED = 12

/**
 * Who has a stored program on the calendar, today or later, in words: empty until that is known, and nothing when
 * nobody has it.
 */
export const useFollowers = (programId: () => string | undefined) => {
  const subscription = subscribe('clientsMassiveUnasign', () => {
    const unassignId = programId()
    const from = { day: today(), date: startOfDay(today()) }
    const held = { type: 'program' as const, ...from, selectedTags: [], _selectedIds: [] }
    return unassignId ? [{ ...held, unassignId, limit: NAMED }] : undefined
  })
  return computed(() => {
    const count = subscription.count('clientsAllCount')
    if (count) return peopleText(count, subscription.find(Clients).map(fullName), NAMED)
    return !programId() || subscription.ready ? undefined : ''
  })
}
