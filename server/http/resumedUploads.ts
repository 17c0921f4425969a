/**
 * Resumes uploads that were interrupted. The page chooses the id of the file, asks how many bytes have arrived, and
 * sends the rest. `upload.ts` uses these functions.
 */
import { rm, stat } from 'node:fs/promises'
import type { IncomingMessage } from 'node:http'
import { FILE_COLLECTIONS } from '@/both/collectionNames'
import type { FileDocument } from '@/both/contract/core'
import { now } from '../time/clock'
import { refuse } from '../rights/refuse'
import { db } from '../store/store'
import { unfinishedFile } from './files'

interface Upload {
  userId: string
  at: Date
  request: IncomingMessage
  finished: Promise<unknown>
}

/** Uploads that are running or were interrupted, by the id of the file. */
const uploads = new Map<string, Upload>()
/** In ms. Interrupted uploads are deleted after this time. */
const LONGEST_WAIT = 24 * 3_600_000

/**
 * Returns the file with this id if it is complete. Refuses the id if the file belongs to another user, so that nobody
 * can overwrite it.
 */
export const findCompleteFile = (userId: string, id: string) => {
  const stored = FILE_COLLECTIONS.map(name => db[name].findOne(id) as FileDocument | undefined).find(Boolean)
  return !stored || stored.userId === userId ? stored : refuse('notAllowed')
}

/**
 * Returns how many bytes of an upload have arrived. Ends the previous connection of this upload, which may be broken
 * without the server knowing.
 */
export async function countReceivedBytes(userId: string, id: string) {
  const known = uploads.get(id)
  if (!known) return 0
  if (known.userId !== userId) return refuse('notAllowed')
  known.request.destroy()
  await known.finished
  return uploads.has(id) ? (await stat(unfinishedFile(id)).catch(() => ({ size: 0 }))).size : 0
}

const deleteUpload = (id: string) => {
  uploads.delete(id)
  return rm(unfinishedFile(id), { force: true })
}

const deleteOldUploads = () => {
  for (const [id, { at }] of uploads) if (now().getTime() - at.getTime() > LONGEST_WAIT) void deleteUpload(id)
}

/** Receives a file or the rest of it. If the connection breaks, the part that has arrived is kept for a day. */
export async function receiveResumable<Result>(
  request: IncomingMessage,
  { id, userId }: { id: string; userId: string },
  receive: () => Promise<Result>,
) {
  deleteOldUploads()
  const received = receive()
  uploads.set(id, { userId, at: now(), request, finished: received.catch(() => {}) })
  try {
    return await received
  } finally {
    if (request.complete) await deleteUpload(id)
  }
}
