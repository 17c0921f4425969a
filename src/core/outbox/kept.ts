/** Stores the entries of the outbox and their files on the device. */
import { erase, readStored, store } from '../session/storage'
import type { Waiting, WaitingFile } from './waiting'

/** An entry as the device stores it. The content of its files is stored separately. */
export interface Kept extends Omit<Waiting, 'refusal' | 'progress' | 'contentOf' | 'tryNow' | 'takeBack'> {
  readonly refused?: { readonly code: string; readonly reason: string }
}

/** The content of a file. Stored as bytes, because iPhones lose stored `File` and `Blob` objects. */
export interface Content {
  readonly bytes: ArrayBuffer
  readonly type: string
}

const shelfOf = (userId: string) => `outbox ${userId}`
const shelfOfFile = ({ id }: WaitingFile) => `outbox file ${id}`
const put = (owner: string, name: string, value: unknown) =>
  store({ owner, name, value, endsAtSignOut: false, isWork: true })

/** Stores an entry. If the browser forbids storage, the entry can only be sent while the page is open. */
export const keep = (userId: string, kept: Kept) => put(shelfOf(userId), kept.id, kept)

export const keepContent = (file: WaitingFile, content: Content) => put(shelfOfFile(file), 'content', content)

export const keptContent = async (file: WaitingFile) => {
  const [stored] = await readStored(shelfOfFile(file))
  return stored?.value as Content | undefined
}

export const drop = (userId: string, { id, files }: Kept) => {
  erase(shelfOf(userId), id)
  for (const file of files) erase(shelfOfFile(file), 'content')
}

/** In ms. In some browsers, the storage does not answer. */
const LONGEST_READING = 3000
export const readKept = async (userId: string) => {
  const late = new Promise<[]>(resolve => setTimeout(resolve, LONGEST_READING, []))
  const stored = await Promise.race([readStored(shelfOf(userId)), late])
  return stored.map(({ value }) => value as Kept)
}
