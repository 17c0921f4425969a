import type { FileCollectionName } from '@/both/collectionNames'
import type { FileDocument } from '@/both/contract/core'

/** The address of a file's content, or of a smaller version of it. */
export const fileLink = (file: FileDocument, version = 'original') => {
  const extension = file.versions[version]?.extension ?? file.extension
  const folder = `${location.origin}${file._downloadRoute}/${file._collectionName}`
  return `${folder}/${file._id}/${version}/${file._id}.${extension}`
}

/**
 * The same for a file whose document nobody has published here, by its id alone or with the extension: messages and
 * tasks name their files so.
 */
export const storedFileLink = (collection: FileCollectionName, name: string, version = 'original') =>
  `${location.origin}/cdn/storage/${collection}/${name.split('.')[0]}/${version}/${name}`

/** A file document as screens know it: `link` is the address of what was uploaded. */
export type LinkedFile = FileDocument & { readonly link: string }
export const withLink = (file: FileDocument): LinkedFile => ({
  ...file,
  link: fileLink(file),
})
