import type { FileCollectionName } from './collectionNames'
import type { FileDocument, SentMeta } from './contract/core'
import type { Refusal } from './messages'

// An upload is a POST to /upload/<collection> of a form: first the field `details` (UploadDetails as text of the
// codec), then the field `file`. It answers with the stored file's document, or with a Refusal as JSON.
export interface UploadDetails {
  name: string
  meta: SentMeta
}

// A file with an id of its sender's own goes to /upload/<collection>/<id>/<bytes>, without the bytes that have arrived
// before: a GET of /upload/<collection>/<id> tells how many that are, or that all of it is there.
export type Arrived = { bytes: number; document?: undefined } | { bytes?: undefined; document: FileDocument }

const MB = 1024 * 1024
const limit = (size: number) => ({
  largest: size * MB,
  tooLarge: { code: `over${size}MB`, reason: `Por favor, sube un archivo de tamaño menor de ${size}MB` },
})
const EMPTY: Refusal = { code: 'emptyFile', reason: "Can't upload empty file" }

const LIMITS: Record<FileCollectionName, { largest: number; tooLarge: Refusal }> = {
  Images: limit(10),
  Documents: limit(30),
  VoiceNotes: limit(30),
}

export const largestFile = (collection: FileCollectionName) => LIMITS[collection].largest

/** Why a file of this size is refused; nothing when it is accepted. */
export const sizeRefusal = (collection: FileCollectionName, size: number) => {
  if (size === 0) return EMPTY
  return size > largestFile(collection) ? LIMITS[collection].tooLarge : undefined
}
