import { AGENDA_KINDS, type AgendaKind } from '@/both/agendaKinds'
import { go, router } from '@/core/routing'
import type { AgendaItemRef } from '../agendaItem'

const openFor =
  (type: 'edit' | 'duplicate') =>
  ({ type: kind, _id }: AgendaItemRef) =>
    go('createEvent', { type }, { [kind]: _id })
export const editAgendaItem = openFor('edit')
export const duplicateAgendaItem = openFor('duplicate')

/** The item to edit or copy, read from the query of the current address. */
export const editedItem = (): AgendaItemRef | undefined => {
  const [[kind = '', _id] = []] = Object.entries(router.currentRoute.value.query)
  return kind in AGENDA_KINDS && typeof _id === 'string' ? { type: kind as AgendaKind, _id } : undefined
}
