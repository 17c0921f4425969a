/** Stores the entries of the outbox and their files on the device. */
import { erase, readStored, store } from '../session/storage'
import type { Waiting, WaitingFile } from './waiting'

/** An entry as the device stores it. The content of its files is stored separately. */
export interface StoredEntry extends Omit<
  Waiting,
  'refusal' | 'progress' | 'contentOf' | 'tryNow' | 'takeBack'
> {
  readonly refused?: { readonly code: string; readonly reason: string }
}

/** The content of a file. Stored as bytes, because iPhones lose stored `File` and `Blob` objects. */
export interface FileContent {
  readonly bytes: ArrayBuffer
  readonly type: string
}

const ownerOfEntries = (userId: string) => `outbox ${userId}`
const ownerOfFile = ({ id }: WaitingFile) => `outbox file ${id}`
const put = (owner: string, name: string, value: unknown) =>
  store({ owner, name, value, endsAtSignOut: false, isWork: true })

/** Stores an entry. If the browser forbids storage, the entry can only be sent while the page is open. */
export const storeEntry = (userId: string, entry: StoredEntry) => put(ownerOfEntries(userId), entry.id, entry)

export const storeContent = (file: WaitingFile, content: FileContent) =>
  put(ownerOfFile(file), 'content', content)

export const readContent = async (file: WaitingFile) => {
  const [stored] = await readStored(ownerOfFile(file))
  return stored?.value as FileContent | undefined
}

export const eraseEntry = (userId: string, { id, files }: StoredEntry) => {
  erase(ownerOfEntries(userId), id)
  for (const file of files) erase(ownerOfFile(file), 'content')
}

/** The longest time to wait for the storage, in ms. In some browsers, the storage never answers. */
const LONGEST_READING = 3000
export const readEntries = async (userId: string) => {
  const timeout = new Promise<[]>(resolve => setTimeout(resolve, LONGEST_READING, []))
  const stored = await Promise.race([readStored(ownerOfEntries(userId)), timeout])
  return stored.map(({ value }) => value as StoredEntry)
}
