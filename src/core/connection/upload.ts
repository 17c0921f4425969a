import type { SentMeta } from '@/both/contract/core'
import type { FileCollectionName } from '@/both/collectionNames'
import { sizeRefusal } from '@/both/uploads'
import { storedSignIn } from '../session/storedSignIn'
import { Refused } from './errors'
import { server } from './server'

interface UploadOptions {
  /** The transfer has begun; a file of a refused size never gets so far. */
  started?: () => void
  /** Tells the share that has been sent, from 0 to 1. */
  progressed?: (share: number) => void
  /** Cancels the upload, which then rejects with the signal's reason. */
  signal?: AbortSignal
  /** The id of an invitation, for who has no account yet. */
  invitation?: string
  /** Of the file, for one that goes on where it broke off. */
  id?: string
  /** For recordings and other content that carries no name of its own. */
  name?: string
}

/** Gives the stored file's document, or rejects with the reason to show. */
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
