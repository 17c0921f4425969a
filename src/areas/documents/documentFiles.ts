import type { LibraryDocument } from '@/both/contract/documents'
import { Documents } from '@/collections'
import { openAddress, phoneApp } from '@/core/phoneApp'
import { business } from '@/core/whoAmI'

const fileOf = ({ docId }: Pick<LibraryDocument, 'docId'>) => (docId ? Documents.findOne(docId) : undefined)

/** A business with an app of its own hands its files out under its own address. */
const onOwnDomain = (link: string) => {
  const { app_saas, customDomain } = business.value?.preferences?.terms ?? {}
  return app_saas && customDomain ? link.replace(location.host, () => customDomain) : link
}

/** Nothing for a document whose file is missing. */
export const addressOf = (document: Pick<LibraryDocument, 'docId'>) => {
  const file = fileOf(document)
  return file && onOwnDomain(file.link)
}

export const openDocument = (document: Pick<LibraryDocument, 'docId'>) => {
  const address = addressOf(document)
  if (address) openAddress(address)
}

/** Saves the file under the document's name. */
export const downloadDocument = (document: LibraryDocument) => {
  const file = fileOf(document)
  if (!file) return
  const name = encodeURIComponent(document.name + file.extensionWithDot)
  const address = `${file.link}?download=true&name=${name}`
  if (phoneApp.isPresent) openAddress(address)
  else location.assign(address)
}
