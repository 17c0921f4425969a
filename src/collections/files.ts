import type { FileDocument } from '@/both/contract/core'

/** The address of a file's content, or of a smaller version of it. */
export const fileLink = (file: FileDocument, version = 'original') => {
  const extension = file.versions[version]?.extension ?? file.extension
  const folder = `${location.origin}${file._downloadRoute}/${file._collectionName}`
  return `${folder}/${file._id}/${version}/${file._id}.${extension}`
}

/** A file document as screens know it: `link` is the address of what was uploaded. */
export type LinkedFile = FileDocument & { readonly link: string }
export const withLink = (file: FileDocument): LinkedFile => ({
  ...file,
  link: fileLink(file),
})
