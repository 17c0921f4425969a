/**
 * Receives uploaded files. A page sends a form with two fields: `details`, which are the name and the purpose of the
 * file, and the `file` itself. `resumedUploads.ts` continues uploads that were interrupted.
 */
import { createWriteStream } from 'node:fs'
import { rm, stat } from 'node:fs/promises'
import type { IncomingMessage } from 'node:http'
import { pipeline } from 'node:stream/promises'
import busboy from 'busboy'
import { z } from 'zod'
import { decode } from '@/both/codec'
import { FILE_COLLECTIONS, type FileCollectionName } from '@/both/collectionNames'
import { sentMeta, type SentMeta } from '@/both/contract/core'
import { largestFile, sizeRefusal, type UploadProgress, type UploadDetails } from '@/both/uploads'
import { networkOf } from '../connection/networks'
import { refuse } from '../rights/refuse'
import { db, transaction } from '../store/store'
import { typeOf } from './content'
import { finishFile, newFileId, unfinishedFile } from './files'
import { tokenOf } from './reader'
import { countReceivedBytes, receiveResumable, findCompleteFile } from './resumedUploads'
import { userOfToken } from '../rights/signIns'
import { countAttempt, countStored } from '../connection/attempts'

/** The largest size of the form without the file, in bytes. */
const LARGEST_DETAILS = 2 ** 13

const UNKNOWN_TYPE = 'application/octet-stream'

const details = z.object({ name: z.string().max(1000), meta: sentMeta })

function uploaderOf(request: IncomingMessage, collection: FileCollectionName) {
  const { headers, socket } = request
  const token = tokenOf(request)
  const userId = token && userOfToken(token)
  if (userId) return { userId }
  const guest = db.Guests.findOne({ _id: String(headers['x-invitation'] ?? ''), enrolledAt: null })
  if (collection !== 'Images' || !guest) return refuse('signedOut')
  countAttempt(networkOf(socket), `picture for ${guest._id}`)
  return { guestId: guest._id }
}

/** Stores the picture of an invited person, and replaces the previous picture. */
const keepOnePicture = (guestId: string, pictureId: string) =>
  transaction(() => db.Guests.change(guestId, guest => void (guest.pictureId = pictureId)))

const readDetails = (text: string): UploadDetails => {
  try {
    return details.parse(decode(text))
  } catch {
    return refuse('badInput')
  }
}

const openForm = (request: IncomingMessage, fileSize: number) => {
  try {
    const limits = { files: 1, fields: 1, fieldSize: LARGEST_DETAILS, fileSize }
    return busboy({ headers: request.headers, limits })
  } catch {
    return refuse('badInput')
  }
}

/**
 * Writes the uploaded file to `path`, and returns the other fields of the form. If an earlier upload of the file was
 * interrupted, its first `arrived` bytes are already at `path`, and the new bytes are written after them.
 */
async function readForm(
  request: IncomingMessage,
  collection: FileCollectionName,
  path: string,
  arrived: number,
) {
  // Reads one byte more than allowed, to notice that a file is too large.
  const form = openForm(request, largestFile(collection) + 1)
  let text = ''
  let type = ''
  let written: Promise<void> | undefined
  form.on('field', (_, value) => (text = value))
  form.on('file', (_, content, { mimeType }) => {
    type = mimeType
    const place = arrived ? { flags: 'r+', start: arrived } : {}
    written = pipeline(content, createWriteStream(path, place))
    written.catch(error => form.destroy(error))
  })
  try {
    await pipeline(request, form)
    await written
  } catch (error) {
    await written?.catch(() => {})
    if ((error as NodeJS.ErrnoException).syscall) throw error
    return refuse('badInput')
  }
  if (!written) return refuse('badInput')
  const fields = readDetails(text)
  // Some browsers do not know the type of a file.
  return { ...fields, type: type === UNKNOWN_TYPE ? typeOf(fields.name) : type }
}

const collectionOf = (name: string) => FILE_COLLECTIONS.find(known => known === name) ?? refuse('notFound')

const checkSize = (collection: FileCollectionName, size: number) => {
  const refusal = sizeRefusal(collection, size)
  if (refusal) refuse(refusal.code, { reason: refusal.reason })
}

const checkAnnouncedSize = ({ headers }: IncomingMessage, collection: FileCollectionName) => {
  const announced = Number(headers['content-length'] ?? Infinity)
  if (announced > largestFile(collection) + LARGEST_DETAILS) checkSize(collection, announced)
}

interface UploadOptions {
  id: string
  userId?: string
  /** How many bytes have arrived in earlier requests. */
  arrived?: number
  /** Details that the server sets. They replace those that the page has sent. */
  meta?: SentMeta
}

async function storeUpload(request: IncomingMessage, collection: FileCollectionName, options: UploadOptions) {
  const { id, userId, arrived = 0, meta } = options
  const path = unfinishedFile(id)
  const file = await readForm(request, collection, path, arrived)
  checkSize(collection, (await stat(path)).size)
  return finishFile(collection, id, { ...file, meta: { ...file.meta, ...meta }, userId })
}

/** Stores an uploaded file and returns its document. */
export async function receiveFile(request: IncomingMessage, collectionName: string) {
  const collection = collectionOf(collectionName)
  const { userId, guestId } = uploaderOf(request, collection)
  checkAnnouncedSize(request, collection)
  countBytes(request, userId)
  const id = newFileId()
  try {
    const meta = guestId ? { type: 'profilePhoto' as const } : undefined
    const document = await storeUpload(request, collection, { id, userId, meta })
    if (guestId) keepOnePicture(guestId, id)
    return document
  } finally {
    await rm(unfinishedFile(id), { force: true })
  }
}

const countBytes = ({ headers, socket }: IncomingMessage, userId?: string) =>
  countStored({ userId, network: networkOf(socket) }, Number(headers['content-length'] ?? 0))

const signedInUploader = (request: IncomingMessage, collection: FileCollectionName) =>
  uploaderOf(request, collection).userId ?? refuse('signedOut')

/**
 * Stores a file under an id that the page has chosen. If an upload was interrupted, the request contains the rest of
 * the file, beginning at the byte `from`.
 */
export async function resumeFile(request: IncomingMessage, collectionName: string, id: string, from: number) {
  const collection = collectionOf(collectionName)
  const userId = signedInUploader(request, collection)
  checkAnnouncedSize(request, collection)
  countBytes(request, userId)
  const arrived = await countReceivedBytes(userId, id)
  const stored = findCompleteFile(userId, id)
  if (stored) return stored
  if (from > arrived) refuse('badInput')
  return receiveResumable(request, { id, userId }, () =>
    storeUpload(request, collection, { id, userId, arrived: from }),
  )
}

/** Returns how many bytes of an upload have arrived, or the document if the file is complete. */
export async function uploadState(
  request: IncomingMessage,
  collectionName: string,
  id: string,
): Promise<UploadProgress> {
  const userId = signedInUploader(request, collectionOf(collectionName))
  const bytes = await countReceivedBytes(userId, id)
  const document = findCompleteFile(userId, id)
  return document ? { document } : { bytes }
}
