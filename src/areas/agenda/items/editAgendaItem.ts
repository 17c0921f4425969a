import { AGENDA_KINDS, type AgendaKind } from '@/both/agendaKinds'
import { go, router } from '@/core/routing'
import type { AgendaItemRef } from '../agendaItem'

const openFormFor =
  (type: 'edit' | 'duplicate') =>
  ({ type: kind, _id }: AgendaItemRef) =>
    go('createEvent', { type }, { [kind]: _id })
export const editAgendaItem = openFormFor('edit')
export const duplicateAgendaItem = openFormFor('duplicate')

/** Reads from the URL which item to edit or copy. */
export const editedItem = (): AgendaItemRef | undefined => {
  const [[kind = '', _id] = []] = Object.entries(router.currentRoute.value.query)
  return kind in AGENDA_KINDS && typeof _id === 'string' ? { type: kind as AgendaKind, _id } : undefined
}
