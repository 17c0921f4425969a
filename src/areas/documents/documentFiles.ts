import type { LibraryDocument } from '@/both/contract/documents'
import { Documents } from '@/collections'
import { call } from '@/core/connection'
import { openAddress, phoneApp } from '@/core/phoneApp'
import { business } from '@/core/whoAmI'
import { showRefusal } from '@/kit/messages'

const fileOf = ({ docId }: Pick<LibraryDocument, 'docId'>) => (docId ? Documents.findOne(docId) : undefined)

/** A business with an app of its own hands its files out under its own address. */
const onOwnDomain = (link: string) => {
  const { app_saas, customDomain } = business.value?.preferences?.terms ?? {}
  return app_saas && customDomain ? link.replace(location.host, () => customDomain) : link
}

/** Where the user is not signed in, as in a phone's own browser, the address itself has to open the file. */
const openElsewhere = async (fileId: string, link: string) => {
  const address = new URL(link)
  try {
    address.searchParams.set('key', await call('documentKey', fileId))
    openAddress(address.href)
  } catch (reason) {
    showRefusal(reason)
  }
}

/** Nothing happens for a document whose file is missing. */
export const openDocument = (document: Pick<LibraryDocument, 'docId'>) => {
  const file = fileOf(document)
  if (!file) return
  const link = onOwnDomain(file.link)
  if (phoneApp.isPresent || link !== file.link) void openElsewhere(file._id, link)
  else openAddress(link)
}

/** Saves the file under the document's name. */
export const downloadDocument = (document: LibraryDocument) => {
  const file = fileOf(document)
  if (!file) return
  const name = encodeURIComponent(document.name + file.extensionWithDot)
  const address = `${file.link}?download=true&name=${name}`
  if (phoneApp.isPresent) void openElsewhere(file._id, address)
  else location.assign(address)
}
