import type { SentMeta } from '@/both/contract/core'
import type { FileCollectionName } from '@/both/collectionNames'
import { sizeRefusal } from '@/both/uploads'
import { storedSignIn } from '../session/storedSignIn'
import { Refused } from './errors'
import { server } from './server'

interface UploadOptions {
  /** Called when the upload begins. Not called if the file is empty or too large. */
  started?: () => void
  /** Called with the share of the file that was sent, from 0 to 1. */
  progressed?: (share: number) => void
  /** Cancels the upload, which then rejects with the signal's reason. */
  signal?: AbortSignal
  /** The id of an invitation, for people who do not have an account yet. */
  invitation?: string
  /** The id of the stored file, for uploads that can continue after an interruption. */
  id?: string
  /** The file name, for recordings and other data without a name. */
  name?: string
}

/** Uploads a file, and returns its stored document. Rejects with a reason that can be shown to the user. */
export const upload = async (
  collection: FileCollectionName,
  file: Blob,
  meta: SentMeta = {},
  { started, name = file instanceof File ? file.name : 'file', ...options }: UploadOptions = {},
) => {
  const refusal = sizeRefusal(collection, file.size)
  if (refusal) throw new Refused(refusal.code, refusal.reason)
  started?.()
  const { token } = storedSignIn() ?? {}
  return server.upload({
    ...options,
    collection,
    file,
    name,
    meta: { createdAt: new Date(), ...meta },
    token,
  })
}
