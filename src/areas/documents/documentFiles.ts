import type { LibraryDocument } from '@/both/contract/documents'
import { Documents } from '@/collections'
import { call } from '@/core/connection'
import { openAddress, phoneApp } from '@/core/phoneApp'
import { business } from '@/core/whoAmI'
import { showError } from '@/kit/messages'

const fileOf = ({ docId }: Pick<LibraryDocument, 'docId'>) => (docId ? Documents.findOne(docId) : undefined)

/** Replaces the domain of the link by the domain of the business, if the business has its own app and domain. */
const toCustomDomain = (link: string) => {
  const { app_saas, customDomain } = business.value?.preferences?.terms ?? {}
  return app_saas && customDomain ? link.replace(location.host, () => customDomain) : link
}

/**
 * Opens a file where the user is not signed in: in the phone's browser, or on the domain of the business. The URL
 * therefore contains a key that gives access to the file.
 */
const openWithKey = async (fileId: string, link: string) => {
  const address = new URL(link)
  try {
    address.searchParams.set('key', await call('documentKey', fileId))
    openAddress(address.href)
  } catch (reason) {
    showError(reason)
  }
}

/** Opens the file of a document. Does nothing if the file is missing. */
export const openDocument = (document: Pick<LibraryDocument, 'docId'>) => {
  const file = fileOf(document)
  if (!file) return
  const link = toCustomDomain(file.link)
  if (phoneApp.isPresent || link !== file.link) void openWithKey(file._id, link)
  else openAddress(link)
}

/** Downloads the file under the name of the document. */
export const downloadDocument = (document: LibraryDocument) => {
  const file = fileOf(document)
  if (!file) return
  const name = encodeURIComponent(document.name + file.extensionWithDot)
  const address = `${file.link}?download=true&name=${name}`
  if (phoneApp.isPresent) void openWithKey(file._id, address)
  else location.assign(address)
}
