import type { FileCollectionName } from '@/both/collectionNames'
import { sizeRefusal } from '@/both/uploads'
import { Refused } from '@/core/connection/errors'
import { t } from '@/i18n'
import { reasonOf } from '../messages/refusal'

export const sizeFault = (collection: FileCollectionName, { size }: File) => {
  const refusal = sizeRefusal(collection, size)
  return refusal && reasonOf(new Refused(refusal.code, refusal.reason))
}

/** A file dialog can be told to show every file, and what is dropped or pasted has passed none. */
export const typeFault = ({ type }: File) =>
  type && !type.startsWith('image/') ? t('kit.upload.NOPICTURE') : undefined

/** Why a file cannot be taken as a photo, in the words to show. */
export const photoFault = (file: File) => typeFault(file) ?? sizeFault('Images', file)
