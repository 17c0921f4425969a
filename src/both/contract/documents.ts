import { z } from 'zod'
import { added, done, id, idOf, keyOf, list, method, publication, text, type Shape } from './define'
import { envelope, saved, versionRead } from './library'
import { pageAdded } from './lists'

export const documentShape = z.looseObject({
  _id: idOf('FilesForClients'),
  name: z.string(),
  description: z.string().optional(),
  /** The stored file. */
  docId: id.optional(),
  /** For every client; for those who carry one of these tags; or for those alone to whom it was given. */
  visibleAllClients: z.union([z.boolean(), z.array(z.string())]),
  ...envelope,
})
export type LibraryDocument = Shape<typeof documentShape>

const content = z.object({
  name: text(200),
  description: text(),
  visibleAllClients: z.union([z.boolean(), list(keyOf('Tags', 'name', 100), 100)]),
})
export type DocumentContent = Shape<typeof content>
const withFile = content.extend({ docId: idOf('Documents') })
/** What the edit began with: of that, what is sent unchanged stays as others may have made it meanwhile. */
const start = added(content)

/** What all clients are told of it; false for nothing. */
const notification = z.union([text(500), z.literal(false)])

export const methods = {
  /** Both store the document where the owner's settings want it: the answer tells where. */
  addDocument: method('team', [withFile, notification], saved),
  addDocumentToValidate: method('team', [withFile], saved),
  updateDoc: method('team', [content, idOf('FilesForClients'), start], saved),
  updateDocReturnValidation: method('team', [content, idOf('FilesForClients'), start], saved),
  /** Changes what still waits. */
  updateDocToValidate: method('team', [content, idOf('ItemsToValidate'), start], done),
  validateDocument: method('owner', [idOf('ItemsToValidate'), notification, versionRead], done),
  removeDoc: method('team', [idOf('FilesForClients'), versionRead], done),
  /** Opens the stored file for a while, wherever its address is opened. */
  documentKey: method('signedIn', [idOf('Documents')], text(200)),

  newAccessToDocument: method('fileClient', [idOf('FilesForClients'), idOf('Clients')], done),
  removeAccessToDocument: method('fileClient', [idOf('FilesForClients'), idOf('Clients')], done),
}

export const publications = {
  /** Those of the library, or those that a client sees or, with `gives`, could be given; with their stored files. */
  allFilesForTrainer: publication(
    'team',
    [pageAdded, z.object({ clientId: idOf('Clients'), gives: z.boolean() }).optional()],
    ['FilesForClients', 'Documents'],
    ['found'],
  ),
  /** Also one that waits for approval, of which only the stored file comes. */
  documentById: publication('team', [idOf('FilesForClients')], ['FilesForClients', 'Documents']),
  /** What the client may see, and the stored files of it. Whose it is the server knows. */
  docsForClient: publication('client', [idOf('Users').optional()], ['FilesForClients']),
  allFilesForClient: publication('client', [idOf('Users').optional()], ['Documents']),
}
