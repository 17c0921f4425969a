import { sessionKey } from '@/core/session'

/** While it is true, the dialogs for the selected clients stand in the page. */
export const clientSelection = sessionKey<boolean>('clientSelection')
/** The clients ticked one by one. */
export const clientSelectionArray = sessionKey('clientSelectionArray', { default: [] as readonly string[] })
/** Everybody whom the list would show, but for the excluded ones. */
export const allClientSelected = sessionKey('allClientSelected', { default: false })
export const excludedClients = sessionKey('excludedClients', { default: [] as readonly string[] })
export const clientsSelectedCount = sessionKey('clientsSelectedCount', { default: 0 })

const KEYS = [
  clientSelection,
  clientSelectionArray,
  allClientSelected,
  excludedClients,
  clientsSelectedCount,
] as const

/** Nothing of one selection may reach the next action. */
export const endSelection = () => KEYS.forEach(key => key.clear())

export const isSelected = (id: string) =>
  allClientSelected.value ? !excludedClients.value.includes(id) : clientSelectionArray.value.includes(id)

export const selectedClientsCounter = () =>
  allClientSelected.value ? clientsSelectedCount.value : clientSelectionArray.value.length

const without = (ids: readonly string[], id: string) => ids.filter(other => other !== id)

export const selectClient = (id: string, ticked: boolean) => {
  const others = without(clientSelectionArray.value, id)
  clientSelectionArray.set(ticked ? [...others, id] : others)
  excludedClients.set([...without(excludedClients.value, id), ...(ticked ? [] : [id])])
  if (allClientSelected.value) clientsSelectedCount.set(clientsSelectedCount.value + (ticked ? 1 : -1))
  if (selectedClientsCounter()) clientSelection.set(true)
  else endSelection()
}

export const selectAllClients = (ticked: boolean, count: number) => {
  endSelection()
  if (!ticked || !count) return
  allClientSelected.set(true)
  clientsSelectedCount.set(count)
  clientSelection.set(true)
}
