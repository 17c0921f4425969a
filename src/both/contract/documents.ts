import { z } from 'zod'
import { addedLater, done, id, idOf, keyOf, list, method, publication, text, type Shape } from './define'
import { itemFields, saved, versionRead } from './library'
import { pageAdded } from './lists'

export const documentShape = z.looseObject({
  _id: idOf('FilesForClients'),
  name: z.string(),
  description: z.string().optional(),
  docId: id.optional(),
  /**
   * Who sees the document. true: all clients. A list: clients with one of these tags. false: only the clients to whom
   * the document was given.
   */
  visibleAllClients: z.union([z.boolean(), z.array(z.string())]),
  ...itemFields,
})
export type LibraryDocument = Shape<typeof documentShape>

const content = z.object({
  name: text(200),
  description: text(),
  visibleAllClients: z.union([z.boolean(), list(keyOf('Tags', 'name', 100), 100)]),
})
export type DocumentContent = Shape<typeof content>
const withFile = content.extend({ docId: idOf('Documents') })
/** The document as it was when the user began to edit it. Needed to merge changes by other users. */
const start = addedLater(content)

/** The text of a chat message about the document. Only sent if all clients can see the document. false: no message. */
const notification = z.union([text(500), z.literal(false)])

export const methods = {
  /** Both methods save the document in the library or, if the owner has to approve it, submit it for approval. */
  addDocument: method('team', [withFile, notification], saved),
  addDocumentToValidate: method('team', [withFile], saved),
  updateDoc: method('team', [content, idOf('FilesForClients'), start], saved),
  updateDocReturnValidation: method('team', [content, idOf('FilesForClients'), start], saved),
  /** Changes a document that waits for approval. */
  updateDocToValidate: method('team', [content, idOf('ItemsToValidate'), start], done),
  validateDocument: method('owner', [idOf('ItemsToValidate'), notification, versionRead], done),
  removeDoc: method('team', [idOf('FilesForClients'), versionRead], done),
  /**
   * Returns a key for the address of the stored file. For a limited time, everybody who has the key can open the file.
   */
  documentKey: method('signedIn', [idOf('Documents')], text(200)),

  newAccessToDocument: method('fileClient', [idOf('FilesForClients'), idOf('Clients')], done),
  removeAccessToDocument: method('fileClient', [idOf('FilesForClients'), idOf('Clients')], done),
}

export const publications = {
  /**
   * The documents of the library, with their files. With `clientId`, only documents that the client sees or, if `gives`
   * is true, does not see yet.
   */
  allFilesForTrainer: publication(
    'team',
    [pageAdded, z.object({ clientId: idOf('Clients'), gives: z.boolean() }).optional()],
    ['FilesForClients', 'Documents'],
    ['found'],
  ),
  /** A document with its file. If the document waits for approval, only the file is sent. */
  documentById: publication('team', [idOf('FilesForClients')], ['FilesForClients', 'Documents']),
  /** The documents that the signed-in client may see. The server ignores the argument. */
  docsForClient: publication('client', [idOf('Users').optional()], ['FilesForClients']),
  /** The files of the documents that the signed-in client may see. The server ignores the argument. */
  allFilesForClient: publication('client', [idOf('Users').optional()], ['Documents']),
}
