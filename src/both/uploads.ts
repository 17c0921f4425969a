import type { FileCollectionName } from './collectionNames'
import type { FileDocument, SentMeta } from './contract/core'
import type { Refusal } from './messages'

// To upload a file, the page sends a form by POST to /upload/<collection>: first the field `details` (UploadDetails,
// encoded by `codec.ts`), then the field `file`. The response is the document of the stored file, or a Refusal as JSON.
export interface UploadDetails {
  name: string
  meta: SentMeta
}

// The page chooses an id for each upload, so that an interrupted upload can be continued. GET /upload/<collection>/<id>
// returns how many bytes have arrived, or the document of the complete file. The page sends the rest to
// /upload/<collection>/<id>/<bytes>.
export type UploadProgress =
  { bytes: number; document?: undefined } | { bytes?: undefined; document: FileDocument }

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

/** Returns the error for a file that is empty or too large. Otherwise returns undefined. */
export const sizeRefusal = (collection: FileCollectionName, size: number) => {
  if (size === 0) return EMPTY
  return size > largestFile(collection) ? LIMITS[collection].tooLarge : undefined
}
