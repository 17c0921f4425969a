import { erase, readStored, store } from '../session/storage'
import type { Waiting, WaitingFile } from './waiting'

/** One entry as it is kept on the device, apart from the content of its files. */
export interface Kept extends Omit<Waiting, 'refusal' | 'progress' | 'contentOf' | 'tryNow' | 'takeBack'> {
  readonly refused?: { readonly code: string; readonly reason: string }
}

/** The bytes of a file, since iPhones lose files and blobs that are kept. */
export interface Content {
  readonly bytes: ArrayBuffer
  readonly type: string
}

const shelfOf = (userId: string) => `outbox ${userId}`
const shelfOfFile = ({ id }: WaitingFile) => `outbox file ${id}`
const put = (owner: string, name: string, value: unknown) =>
  store({ owner, name, value, endsAtSignOut: false, isWork: true })

/** A browser that forbids storage still sends, for as long as the page is open. */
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

const LONGEST_READING = 3000
export const readKept = async (userId: string) => {
  const late = new Promise<[]>(resolve => setTimeout(resolve, LONGEST_READING, []))
  const stored = await Promise.race([readStored(shelfOf(userId)), late])
  return stored.map(({ value }) => value as Kept)
}
