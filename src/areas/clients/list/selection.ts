/**
 * The clients that are selected in the list for a bulk action. "Select all" includes clients that are not loaded yet,
 * so their ids are requested from the server. Until the ids arrive, all clients except `excludedClients` are selected.
 */
import { computed } from 'vue'
import { callQuietly, withoutUnavailableItems } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { findFilters } from './listQuery'

/** True while clients are selected. The dialogs for bulk actions are rendered only then. */
export const clientSelection = sessionKey<boolean>('clientSelection')
export const clientSelectionArray = sessionKey('clientSelectionArray', { default: [] as readonly string[] })
/**
 * Whether "Select all" was pressed. Then all clients that match the search and filters are selected, except
 * `excludedClients`.
 */
export const allClientSelected = sessionKey('allClientSelected', { default: false })
export const excludedClients = sessionKey('excludedClients', { default: [] as readonly string[] })

/** How many clients matched when "Select all" was pressed. */
const clientsSelectedCount = sessionKey('clientsSelectedCount', { default: 0 })

const KEYS = [
  clientSelection,
  clientSelectionArray,
  allClientSelected,
  excludedClients,
  clientsSelectedCount,
] as const

/** Clears the whole selection, so that no part of it remains for the next action. */
export const endSelection = () => KEYS.forEach(key => key.clear())

const selected = computed(() => new Set(clientSelectionArray.value))
/** Whether "Select all" was pressed and the server has not sent the ids yet. */
const isWaitingForIds = () => allClientSelected.value && !selected.value.size

export const isSelected = (id: string) =>
  isWaitingForIds() ? !excludedClients.value.includes(id) : selected.value.has(id)
export const selectedClientsCounter = () =>
  isWaitingForIds() ? clientsSelectedCount.value - excludedClients.value.length : selected.value.size

const addOrRemove = (ids: readonly string[], id: string, ticked: boolean) => {
  const others = ids.filter(other => other !== id)
  return ticked ? [...others, id] : others
}

export const selectClient = (id: string, ticked: boolean) => {
  if (!isWaitingForIds()) clientSelectionArray.set(addOrRemove(clientSelectionArray.value, id, ticked))
  excludedClients.set(addOrRemove(excludedClients.value, id, !ticked))
  if (selectedClientsCounter()) clientSelection.set(true)
  else endSelection()
}

/**
 * Waits for a bulk action on the selected clients. If the server refuses the action because some clients are no longer
 * available, these clients are removed from the selection. The next attempt then works for the other clients.
 */
export const awaitBulkAction = async <Answer>(action: Promise<Answer>) => {
  try {
    return await action
  } catch (error) {
    const ticked = clientSelectionArray.value
    const left = new Set(withoutUnavailableItems(ticked, error))
    for (const id of ticked) if (!left.has(id)) selectClient(id, false)
    throw error
  }
}

/**
 * Selects all clients that match the search and filters. Their ids are stored, so clients who are added later are not
 * included.
 */
export const selectAllClients = async (count: number) => {
  endSelection()
  allClientSelected.set(true)
  clientsSelectedCount.set(count)
  clientSelection.set(true)
  try {
    const ids = await callQuietly('findClientIds', findFilters([]))
    // The user may have cleared the selection while the ids were loading.
    if (isWaitingForIds()) clientSelectionArray.set(ids.filter(isSelected))
  } catch (reason) {
    endSelection()
    throw reason
  }
}
