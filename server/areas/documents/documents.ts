import { isSame } from '@/both/edits'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { forTeam, managedClient, permitted, professionalSide, teamOf } from '../../connection/rights'
import { db } from '../../store/store'
import { sendingToMany } from '../chat'
import { meantClients } from '../sharing'
import { inLibrary, inLists, libraryKind, waitingFor } from '../library'
import { documentsOf, giveDocument, takeDocument } from './access'

const documents = libraryKind('FilesForClients', {
  waitsAs: 'Documents',
  check({ docId }, { userId }, before) {
    // Nobody hands on the files of others.
    if (before || db.Documents.findOne({ _id: docId, userId })) return
    refuse('notFound', 'Este archivo ya no existe. Súbelo otra vez.')
  },
  // What waits for the owner's approval, the owner gives.
  follow(caller, before, after) {
    const [was, is] = [before, after].map(document => document?.visibleAllClients ?? false)
    const isHeld = !!before && !after && db.Clients.count({ documents: before._id }) > 0
    if (isHeld || !isSame(was, is)) permitted(caller, 'fileClient')
  },
})

export const methods = defineMethods({
  addDocument(caller, document, notification) {
    const saved = documents.add(caller, document)
    if (!saved.waits) tellClients(caller, saved._id, notification)
    return saved
  },
  addDocumentToValidate: documents.add,
  updateDoc: documents.update,
  updateDocReturnValidation: documents.update,
  updateDocToValidate: documents.updateWaiting,
  validateDocument(caller, _id, notification, versionRead) {
    documents.approve(caller, _id, versionRead)
    tellClients(caller, _id, notification)
  },
  removeDoc: documents.remove,

  newAccessToDocument(caller, documentId, clientId) {
    const document = db.FilesForClients.findOne({ ...inLibrary(teamOf(caller)), _id: documentId })
    if (!document) refuse('notFound', 'Este documento ya no existe.')
    giveDocument(managedClient(caller, clientId)._id, documentId)
  },
  removeAccessToDocument(caller, documentId, clientId) {
    takeDocument(managedClient(caller, clientId)._id, documentId)
  },
})

/** Only what all of them can see is announced to all. */
function tellClients(caller: Caller, _id: string, notification: string | false) {
  if (!notification || db.FilesForClients.findOne(_id)?.visibleAllClients !== true) return
  const sending = {
    from: professionalSide(caller)._id,
    sendingId: caller.callId,
    type: 'text',
    content: notification,
  }
  const clients = meantClients(caller, { allBut: [] }).map(({ _id }) => _id)
  sendingToMany.note(caller.callId, sending, clients)
}

const FILE = { fields: { docId: 1 } } as const
const filesOf = (documents: readonly { docId?: string }[]) => ({
  Documents: db.Documents.find({ _id: { $in: documents.flatMap(({ docId }) => docId ?? []) } }),
})

/** Archived clients see nothing. */
const ownDocuments = ({ client }: Caller) =>
  client && !client.subscriptionData.archived ? documentsOf(client) : []

export const publications = definePublications({
  allFilesForTrainer: caller =>
    forTeam(caller, () => ({
      FilesForClients: db.FilesForClients.find(inLists(caller, true), { sort: { name: 1 } }),
    })),
  docsForTrainer: caller =>
    forTeam(caller, () => {
      const waiting = db.ItemsToValidate.find({ ...waitingFor(caller), type: 'Documents' }, FILE)
      return filesOf([
        ...db.FilesForClients.find(inLists(caller, true), FILE),
        ...(waiting as readonly { docId?: string }[]),
      ])
    }),
  docsForClient: caller => ({ FilesForClients: ownDocuments(caller) }),
  allFilesForClient: caller => filesOf(ownDocuments(caller)),
})
