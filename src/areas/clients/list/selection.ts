import { computed } from 'vue'
import { callQuietly, stillPicked } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { findFilters } from './listQuery'

/** While it is true, the dialogs for the selected clients stand in the page. */
export const clientSelection = sessionKey<boolean>('clientSelection')
export const clientSelectionArray = sessionKey('clientSelectionArray', { default: [] as readonly string[] })
/** Everybody whom the list showed, to its very end, but for the excluded ones. */
export const allClientSelected = sessionKey('allClientSelected', { default: false })
export const excludedClients = sessionKey('excludedClients', { default: [] as readonly string[] })

/** How many the list showed when all were selected. */
const clientsSelectedCount = sessionKey('clientsSelectedCount', { default: 0 })

const KEYS = [
  clientSelection,
  clientSelectionArray,
  allClientSelected,
  excludedClients,
  clientsSelectedCount,
] as const

/** Nothing of one selection may reach the next action. */
export const endSelection = () => KEYS.forEach(key => key.clear())

const selected = computed(() => new Set(clientSelectionArray.value))
/** Until the server has told who all are, they are whoever is in sight. */
const areUnknown = () => allClientSelected.value && !selected.value.size

export const isSelected = (id: string) =>
  areUnknown() ? !excludedClients.value.includes(id) : selected.value.has(id)
export const selectedClientsCounter = () =>
  areUnknown() ? clientsSelectedCount.value - excludedClients.value.length : selected.value.size

const withTick = (ids: readonly string[], id: string, ticked: boolean) => {
  const others = ids.filter(other => other !== id)
  return ticked ? [...others, id] : others
}

export const selectClient = (id: string, ticked: boolean) => {
  if (!areUnknown()) clientSelectionArray.set(withTick(clientSelectionArray.value, id, ticked))
  excludedClients.set(withTick(excludedClients.value, id, !ticked))
  if (selectedClientsCounter()) clientSelection.set(true)
  else endSelection()
}

/** Whoever has left the list meanwhile leaves the selection, and the next try is for the others. */
export const forSelected = async <Answer>(deed: Promise<Answer>) => {
  try {
    return await deed
  } catch (refusal) {
    const ticked = clientSelectionArray.value
    const left = new Set(stillPicked(ticked, refusal))
    for (const id of ticked) if (!left.has(id)) selectClient(id, false)
    throw refusal
  }
}

/** Takes down who they are: whoever is added to the list later was not meant. */
export const selectAllClients = async (count: number) => {
  endSelection()
  allClientSelected.set(true)
  clientsSelectedCount.set(count)
  clientSelection.set(true)
  try {
    const ids = await callQuietly('findClientIds', findFilters([]))
    // The selection may have ended meanwhile.
    if (areUnknown()) clientSelectionArray.set(ids.filter(isSelected))
  } catch (reason) {
    endSelection()
    throw reason
  }
}
