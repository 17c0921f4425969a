import { computed } from 'vue'
import type { StatusFilter } from '@/both/clientFilters'
import {
  andOrTags,
  CLIENT_STATUS,
  currentTable,
  filterClients,
  filterTags,
  limitClients,
  PAGE_SIZE,
} from './listQuery'

export const filterStatus = computed(() => filterClients.value.status ?? [])
export const filterByColab = computed(() => filterClients.value.professional)

const toggled = <T>(chosen: readonly T[] = [], value: T) =>
  chosen.includes(value) ? chosen.filter(other => other !== value) : [...chosen, value]

export const toggleTag = (name: string) => filterTags.set(toggled(filterTags.value, name))

export const toggleStatus = (name: StatusFilter) => {
  const { status, ...filter } = filterClients.value
  const chosen = toggled(status, name)
  filterClients.set(chosen.length ? { ...filter, status: chosen } : filter)
  limitClients.set(PAGE_SIZE)
}

export const chooseProfessional = (id?: string) => {
  const { professional: _before, ...filter } = filterClients.value
  filterClients.set(id ? { ...filter, professional: id } : filter)
}

/** Removes all filters, and shows the table of assigned clients. */
export const resetFilters = () => {
  currentTable.set(CLIENT_STATUS.ASIGNED)
  filterClients.clear()
  filterTags.clear()
  andOrTags.clear()
}
