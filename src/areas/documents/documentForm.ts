import type { DocumentContent, LibraryDocument } from '@/both/contract/documents'
import { business } from '@/core/whoAmI'
import { t } from '@/i18n'

export interface DocumentValues {
  name: string
  description: string
  /**
   * Who can see the document: all clients, clients with one of `clientTags`, or only clients to whom it is given
   * individually.
   */
  audience: 'all' | 'tags' | 'none'
  clientTags: string[]
  /** The id of the stored file. */
  docId?: string
  notifies: boolean
}

const audienceOf = (visibility: LibraryDocument['visibleAllClients'] = false) => {
  if (Array.isArray(visibility)) return 'tags'
  return visibility ? 'all' : 'none'
}

export const valuesOf = (document?: LibraryDocument): DocumentValues => {
  const visibility = document?.visibleAllClients
  return {
    name: document?.name ?? '',
    description: document?.description ?? '',
    audience: audienceOf(visibility),
    clientTags: Array.isArray(visibility) ? [...visibility] : [],
    docId: document?.docId,
    notifies: false,
  }
}

export const contentOf = ({ name, description, audience, clientTags }: DocumentValues): DocumentContent => ({
  name: name.trim(),
  description,
  visibleAllClients: audience === 'tags' ? clientTags : audience === 'all',
})

export const notificationText = () =>
  `${business.value?.personalData?.business ?? ''}${t('library.documents.SHARE')}`

/** Returns the text of the notification, or false. Clients are notified only of documents for all clients. */
export const notificationOf = ({ audience, notifies }: DocumentValues) =>
  audience === 'all' && notifies && notificationText()
