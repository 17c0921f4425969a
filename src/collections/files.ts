import type { FileCollectionName } from '@/both/collectionNames'
import type { FileDocument } from '@/both/contract/core'

/** Returns the address of a file. `version` can name a smaller version of a picture, such as "thumbnail". */
export const fileLink = (file: FileDocument, version = 'original') => {
  const extension = file.versions[version]?.extension ?? file.extension
  const folder = `${location.origin}${file._downloadRoute}/${file._collectionName}`
  return `${folder}/${file._id}/${version}/${file._id}.${extension}`
}

/**
 * Returns the address of a file whose document the page does not have. `name` is the id of the file, with or without
 * the extension. Messages and tasks only store this name.
 */
export const storedFileLink = (collection: FileCollectionName, name: string, version = 'original') =>
  `${location.origin}/cdn/storage/${collection}/${name.split('.')[0]}/${version}/${name}`

/** A file document with `link`, the address of the original file. */
export type LinkedFile = FileDocument & { readonly link: string }
export const withLink = (file: FileDocument): LinkedFile => ({
  ...file,
  link: fileLink(file),
})
