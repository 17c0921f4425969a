import type { LibraryDocument } from '@/both/contract/documents'
import { isSame } from '@/both/edits'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { forTeam, managedClient, permitted, professionalSide, teamOf } from '../../rights/rights'
import { mayOpen } from '../../http/fileAccess'
import { createFileKey } from '../../http/reader'
import { pageOf } from '../../store/pages'
import { db } from '../../store/store'
import { textInAny } from '../../texts'
import { sendingToMany } from '../chat'
import { presentClients } from '../sharing'
import { inLibrary, inLists, libraryKind, inApprovalQueue } from '../library'
import { documentsOf, giveDocument, takeDocument } from './access'

const documents = libraryKind('FilesForClients', {
  waitsAs: 'Documents',
  check({ docId }, { userId }, before) {
    // Users may only add files that they have uploaded themselves.
    if (before || db.Documents.findOne({ _id: docId, userId })) return
    refuse('notFound')
  },
  // Changing who can read a document needs the permission `fileClient`. The team's owner, who approves documents,
  // always has this permission.
  afterChange(caller, before, after) {
    const [was, is] = [before, after].map(document => document?.visibleAllClients ?? false)
    const hasReaders = !!before && !after && db.Clients.count({ documents: before._id }) > 0
    if (hasReaders || !isSame(was, is)) permitted(caller, 'fileClient')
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

  documentKey(caller, fileId) {
    const file = db.Documents.findOne(fileId)
    return file && mayOpen(caller, file) ? createFileKey(fileId) : refuse('notFound')
  },

  newAccessToDocument(caller, documentId, clientId) {
    const document = db.FilesForClients.findOne({ ...inLibrary(teamOf(caller)), _id: documentId })
    if (!document) refuse('notFound')
    giveDocument(managedClient(caller, clientId)._id, documentId)
  },
  removeAccessToDocument(caller, documentId, clientId) {
    takeDocument(managedClient(caller, clientId)._id, documentId)
  },
})

/** Sends all clients a message about a new document, if all of them can read it. */
function tellClients(caller: Caller, _id: string, notification: string | false) {
  if (!notification || db.FilesForClients.findOne(_id)?.visibleAllClients !== true) return
  const sending = {
    from: professionalSide(caller)._id,
    sendingId: caller.callId,
    type: 'text',
    content: notification,
  }
  const clients = presentClients(caller, { allBut: [] }).map(({ _id }) => _id)
  sendingToMany.enqueue(caller.callId, sending, clients)
}

type WithFile = { readonly docId?: string }
const filesOf = (documents: readonly WithFile[]) => ({
  Documents: db.Documents.find({ _id: { $in: documents.flatMap(({ docId }) => docId ?? []) } }),
})

const NEWEST = { sort: { createdAt: -1 } } as const

/**
 * Returns a filter for the documents that a client can read or, with `gives`, for those that can still be given to the
 * client.
 */
function accessFilter(caller: Caller, { clientId, gives }: { clientId: string; gives: boolean }) {
  const seen = new Set(documentsOf(managedClient(caller, clientId)).map(({ _id }) => _id))
  return ({ _id, public: isShared }: LibraryDocument) => !isShared && seen.has(_id) !== gives
}

/** Returns the text in lists that says who can read the document. */
const audienceText = ({ visibleAllClients: visibility }: LibraryDocument) =>
  Array.isArray(visibility)
    ? textInAny('library.nutrition.documents.WITHTAGS', { tags: visibility.join(', ') })
    : textInAny(visibility ? 'library.activity.workouts.ALLCLIENTS' : 'library.activity.workouts.NOTVISIBLE')

const ownDocuments = ({ client }: Caller) =>
  client && !client.subscriptionData.archived ? documentsOf(client) : []

export const mayRead = (caller: Caller, { _id }: LibraryDocument) =>
  caller.role === 'client'
    ? ownDocuments(caller).some(document => document._id === _id)
    : !!caller.teamId && db.FilesForClients.count({ $and: [inLists(caller, true), { _id }] }) > 0

export const publications = definePublications({
  allFilesForTrainer: (caller, page, ofClient) =>
    forTeam(caller, () => {
      const all = db.FilesForClients.find(inLists(caller, true), NEWEST)
      const { found, count } = pageOf(ofClient ? all.filter(accessFilter(caller, ofClient)) : all, page, {
        text: document =>
          [document.name, document.description, document.ownerName, audienceText(document)].join('\n'),
        columns: { visibility: audienceText },
      })
      return { FilesForClients: found, ...filesOf(found), counts: { found: count } }
    }),
  documentById: (caller, _id) =>
    forTeam(caller, () => {
      const found = db.FilesForClients.find({ $and: [{ _id }, inLists(caller, true)] })
      const waiting = db.ItemsToValidate.find({ ...inApprovalQueue(caller), _id, type: 'Documents' })
      return { FilesForClients: found, ...filesOf([...found, ...(waiting as readonly WithFile[])]) }
    }),
  docsForClient: caller => ({ FilesForClients: ownDocuments(caller) }),
  allFilesForClient: caller => filesOf(ownDocuments(caller)),
})
