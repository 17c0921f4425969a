import type { Client } from '@/both/contract/clients'
import type { LibraryDocument } from '@/both/contract/documents'
import { db } from '../../store/store'
import { inLibrary } from '../library'

// The field `visibleAllClients` of a document says whether all clients can read it, or only clients with certain tags.
// A document that was given to a single client is listed in the field `documents` of the client. Otherwise, the
// document would grow with the number of clients.

export const giveDocument = (clientId: string, documentId: string) =>
  db.Clients.change(clientId, client => {
    client.documents = [...new Set([...(client.documents ?? []), documentId])]
  })

export const takeDocument = (clientId: string, documentId: string) =>
  db.Clients.change(clientId, client => {
    client.documents = client.documents?.filter(id => id !== documentId)
  })

/** Returns the documents that a client can read, sorted by name. */
export const documentsOf = ({
  subscriptionData,
  tags = [],
  documents = [],
}: Client): readonly LibraryDocument[] =>
  db.FilesForClients.find(
    {
      ...inLibrary(subscriptionData.professionalId),
      $or: [{ visibleAllClients: { $in: [true, ...tags] } }, { _id: { $in: documents } }],
    },
    // Clients must not see the tags of the document.
    { sort: { name: 1 }, fields: { name: 1, description: 1, docId: 1 } },
  )
