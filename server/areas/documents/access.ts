import type { Client } from '@/both/contract/clients'
import type { LibraryDocument } from '@/both/contract/documents'
import { db } from '../../store/store'
import { inLibrary } from '../library'

// Whom a document is for stands with the document: everybody, or tags. Whom else it was given to stands with the
// client, so that neither grows with the other.

export const giveDocument = (clientId: string, documentId: string) =>
  db.Clients.change(clientId, client => {
    client.documents = [...new Set([...(client.documents ?? []), documentId])]
  })

export const takeDocument = (clientId: string, documentId: string) =>
  db.Clients.change(clientId, client => {
    client.documents = client.documents?.filter(id => id !== documentId)
  })

/** By their names. */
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
    // The tags are the trainers' own affair.
    { sort: { name: 1 }, fields: { name: 1, description: 1, docId: 1 } },
  )
