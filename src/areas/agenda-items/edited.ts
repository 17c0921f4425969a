import type { AgendaItemRef } from '@/areas/agenda'
import { go } from '@/core/routing'
import { sessionKey } from '@/core/session'

/** What the page of new items starts with, when it changes or copies something. */
export const editedItem = sessionKey<AgendaItemRef>('event', { keep: 'account', endsAtSignOut: true })

const openFor = (type: 'edit' | 'duplicate') => (item: AgendaItemRef) => {
  editedItem.set(item)
  return go('createEvent', { type })
}
export const editAgendaItem = openFor('edit')
export const duplicateAgendaItem = openFor('duplicate')
