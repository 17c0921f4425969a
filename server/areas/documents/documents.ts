import type { DocumentContent, LibraryDocument } from '@/both/contract/documents'
import type { Caller } from '../../connection/caller'
import { applyChanges } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { forTeam, managedClient, professionalSide, teamOf } from '../../connection/rights'
import { db } from '../../store/store'
import { sendMessage } from '../chat'
import { meantClients } from '../sharing'
import {
  addToLibrary,
  approve,
  changeInLibrary,
  changeWaiting,
  inLibrary,
  removeFromLibrary,
} from '../library'
import { documentsOf, giveDocument, takeDocument } from './access'

type NewDocument = DocumentContent & { docId: string }

export const methods = defineMethods({
  addDocument(caller, document, notification) {
    const saved = add(caller, document)
    if (!saved.waits) tellClients(caller, saved._id, notification)
    return saved
  },
  addDocumentToValidate: (caller, document) => add(caller, document),
  updateDoc: update,
  updateDocReturnValidation: update,
  updateDocToValidate(caller, document, _id, start) {
    changeWaiting(caller, 'FilesForClients', _id, draft => write(draft, document, start))
  },
  validateDocument(caller, _id, notification) {
    approve(caller, 'FilesForClients', _id)
    tellClients(caller, _id, notification)
  },
  removeDoc: (caller, _id) => removeFromLibrary(caller, 'FilesForClients', _id),

  newAccessToDocument(caller, documentId, clientId) {
    const document = db.FilesForClients.findOne({ ...inLibrary(teamOf(caller)), _id: documentId })
    if (!document) refuse('notFound', 'Este documento ya no existe.')
    giveDocument(managedClient(caller, clientId)._id, documentId)
  },
  removeAccessToDocument(caller, documentId, clientId) {
    takeDocument(managedClient(caller, clientId)._id, documentId)
  },
})

/** Nobody hands on the files of others. */
function add(caller: Caller, document: NewDocument) {
  const file = db.Documents.findOne({ _id: document.docId, userId: caller.userId })
  return file
    ? addToLibrary(caller, 'FilesForClients', document)
    : refuse('notFound', 'Este archivo ya no existe. Súbelo otra vez.')
}

function update(caller: Caller, document: DocumentContent, _id: string, start?: DocumentContent) {
  return changeInLibrary(caller, 'FilesForClients', _id, draft => write(draft, document, start))
}

const write = (draft: LibraryDocument, document: DocumentContent, start?: DocumentContent) =>
  void Object.assign(draft, applyChanges(draft, start, document))

/** Only what all of them can see is announced to all. */
function tellClients(caller: Caller, _id: string, notification: string | false) {
  if (!notification || db.FilesForClients.findOne(_id)?.visibleAllClients !== true) return
  const from = professionalSide(caller)._id
  for (const { _id: to } of meantClients(caller, { allBut: [] })) {
    sendMessage({ from, to, type: 'text', content: notification })
  }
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
    forTeam(caller, team => ({
      FilesForClients: db.FilesForClients.find(inLibrary(team, true), { sort: { name: 1 } }),
    })),
  docsForTrainer: caller =>
    forTeam(caller, team =>
      filesOf([
        ...db.FilesForClients.find(inLibrary(team, true), FILE),
        ...(db.ItemsToValidate.find({ team, type: 'Documents' }, FILE) as readonly { docId?: string }[]),
      ]),
    ),
  docsForClient: caller => ({ FilesForClients: ownDocuments(caller) }),
  allFilesForClient: caller => filesOf(ownDocuments(caller)),
})
