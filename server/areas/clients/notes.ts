import type { Note } from '@/both/contract/clientRecord'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { applyChanges } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { managedClient, professionalSide, visibleClients } from '../../rights/rights'
import { db } from '../../store/store'

export const methods = defineMethods({
  addNote(caller, { note, client }) {
    const clientId = managedClient(caller, client)._id
    const owner = professionalSide(caller)._id
    db.Notes.insert({ note, clientId, owner, createdAt: now(), updatedAt: now() })
  },
  editNote(caller, note, noteId, start) {
    const stored = ownNote(caller, noteId)
    const changes = applyChanges(stored, start === undefined ? undefined : { note: start }, { note })
    db.Notes.change(noteId, draft => Object.assign(draft, changes, { updatedAt: now() }))
  },
  removeNote(caller, noteId) {
    db.Notes.remove(ownNote(caller, noteId)._id)
  },
})

export const publications = definePublications({
  allNotes(caller, clientId) {
    professionalSide(caller)
    const selector = { ...visibleClients(caller), ...(clientId && { _id: clientId }) }
    const clients = db.Clients.find(selector, { fields: { _id: 1 } })
    return { Notes: db.Notes.find({ clientId: { $in: clients.map(({ _id }) => _id) } }) }
  },
})

/**
 * Returns a note that the caller may change, or throws. The owner may change every note, a collaborator only their own.
 */
function ownNote(caller: Caller, noteId: string): Note {
  const note = (db.Notes.findOne(noteId) as Note | undefined) ?? refuse('notFound')
  managedClient(caller, note.clientId)
  if (caller.role !== 'professional' && note.owner !== professionalSide(caller)._id) refuse('notAllowed')
  return note
}
