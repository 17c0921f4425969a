import { computed } from 'vue'
import { fullName } from '@/both/people'
import { Clients } from '@/collections'
import { subscribe } from '@/core/connection'
import { selectedCount, type PeopleSelection } from './choice'

export const PAGE = 20

/**
 * Returns the filter for "all clients", sorted by name. It excludes sample clients, which can only be selected by name.
 * `assignedOnly`: only clients who are assigned to a team member.
 */
export const clientFilter = (assignedOnly = false) =>
  ({
    tagsNames: true,
    examples: false,
    orderBy: 'personalData.name',
    order: 1,
    ...(assignedOnly && { asignated: true }),
  }) as const

/** Returns the number of all clients, the number of selected clients, and the names of the first selected clients. */
export const useSelectedClients = (choice: () => PeopleSelection | undefined, assignedOnly = false) => {
  const filter = clientFilter(assignedOnly)
  const allClients = subscribe('clientsAssigned', () => choice() && [PAGE, '', null, null, filter])
  const tagged = subscribe('clientsAssigned', () => {
    const { by, tags = [], andOr = 'or' } = choice() ?? {}
    return by === 'tags' && tags.length ? [PAGE, '', [...tags], andOr, filter] : undefined
  })

  const all = computed(() => allClients.count('clientsAllCount'))
  const count = computed(() => {
    const chosen = choice()
    return chosen
      ? selectedCount(chosen, all.value, chosen.tags.length ? tagged.count('clientsAllCount') : 0)
      : 0
  })
  const names = computed(() => {
    const { by, allBut, people = [] } = choice() ?? {}
    if (by === 'tags') return tagged.find(Clients).map(fullName)
    if (!allBut) return people.map(({ name }) => name)
    const excludedIds = new Set(people.map(({ _id }) => _id))
    const others = allClients.find(Clients).filter(({ _id }) => !excludedIds.has(_id))
    return others.map(fullName)
  })
  return { all, count, names }
}
