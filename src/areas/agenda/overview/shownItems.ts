import { computed, shallowRef } from 'vue'
import type { AgendaKind } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import { compileSelector } from '@/both/selector'
import { plannedDay, type Day } from '@/core/helpers/days'
import { professional } from '@/core/whoAmI'
import type { Period } from '@/kit/calendar'
import { subscribeKinds } from './subscriptions'
import { generateEventElementBySession } from './entries'
import { agendaFilter, selectorOf } from '../filter/sessionFilter'
import { byTime, COLLECTIONS } from '../agendaItem'

export interface ShownItem {
  type: AgendaKind
  item: AgendaItem
}

/**
 * Loads the items of the chosen calendars in the visible period, and returns the items that pass the filter. To show
 * another period, set `period`.
 */
export const useAgenda = (first: Period) => {
  const period = shallowRef(first)
  const subscriptions = subscribeKinds(() => period.value)
  const ready = computed(() => subscriptions.every(({ rows }) => rows.ready))
  const find = () =>
    subscriptions.flatMap(({ type, rows }): ShownItem[] => {
      const isWanted = compileSelector(selectorOf(agendaFilter.value, type))
      return rows.find<AgendaItem>(COLLECTIONS[type]).flatMap(item => (isWanted(item) ? { type, item } : []))
    })
  // Drawing the calendar is slow. Wait until all kinds of items are loaded, so that the calendar is drawn only once.
  const items = computed<ShownItem[]>(before => (ready.value ? find() : (before ?? [])))
  const entries = computed(() => {
    const _professionalId = professional.value?._id
    return items.value.map(({ type, item }) =>
      generateEventElementBySession({ _session: item, _type: type, _professionalId }),
    )
  })
  return {
    period,
    ready,
    items,
    entries,
    get error() {
      return subscriptions.find(({ rows }) => rows.error)?.rows.error
    },
    itemsOf: (day: Day) =>
      items.value
        .filter(({ item }) => plannedDay(item) === day)
        .sort(({ item: one }, { item: other }) => byTime(one, other)),
  }
}
