import type { FileCollectionName } from './collectionNames'
import type { Client, Conversation, FileDocument, Guest, Professional, User } from './contract/core'

/** A document whose shape no area has declared yet. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type AnyDocument = { _id: string; [field: string]: any }

/** The document type of each collection. An area adds its own line when it declares a shape. */
interface Declared extends Record<FileCollectionName, FileDocument> {
  Clients: Client
  Conversations: Conversation
  Guests: Guest
  Professionals: Professional
  Users: User
}

export type DocumentOf<Name extends string> = Name extends keyof Declared ? Declared[Name] : AnyDocument
