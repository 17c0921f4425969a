import type { FileCollectionName } from '@/both/collectionNames'
import { sizeRefusal } from '@/both/uploads'
import { Refused } from '@/core/connection/errors'
import { t } from '@/i18n'
import { reasonOf } from '../messages/showError'

export const sizeFault = (collection: FileCollectionName, { size }: File) => {
  const refusal = sizeRefusal(collection, size)
  return refusal && reasonOf(new Refused(refusal.code, refusal.reason))
}

/**
 * Returns why a file cannot be used as a picture. The input's `accept` is not enough: users can change the filter of
 * the file dialog, and drop or paste any file.
 */
export const typeFault = ({ type }: File) =>
  type && !type.startsWith('image/') ? t('kit.upload.NOPICTURE') : undefined

/** Returns why a file cannot be used as a photo, as a text for the user. Returns undefined if the file is accepted. */
export const photoFault = (file: File) => typeFault(file) ?? sizeFault('Images', file)
