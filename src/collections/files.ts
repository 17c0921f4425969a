import type { FileCollectionName } from '@/both/collectionNames'
import type { FileDocument } from '@/both/contract/core'

/** Returns the address of a file, or of a smaller version of it. */
export const fileLink = (file: FileDocument, version = 'original') => {
  const extension = file.versions[version]?.extension ?? file.extension
  const folder = `${location.origin}${file._downloadRoute}/${file._collectionName}`
  return `${folder}/${file._id}/${version}/${file._id}.${extension}`
}

/**
 * The same for a file whose document is not on the page, by its id with or without the extension. Messages and tasks
 * only store this name.
 */
export const storedFileLink = (collection: FileCollectionName, name: string, version = 'original') =>
  `${location.origin}/cdn/storage/${collection}/${name.split('.')[0]}/${version}/${name}`

/** A file document for screens. `link` is the address of the uploaded file. */
export type LinkedFile = FileDocument & { readonly link: string }
export const withLink = (file: FileDocument): LinkedFile => ({
  ...file,
  link: fileLink(file),
})
