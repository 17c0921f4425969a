import { removeItem, useItemForm, useShownItem, type OpenedItem } from '@/areas/library'
import type { LibraryDocument } from '@/both/contract/documents'
import { FilesForClients } from '@/collections'
import { call } from '@/core/connection'
import { needsApproval } from '@/core/whoAmI'
import { t } from '@/i18n'
import { contentOf, notificationOf, valuesOf, type DocumentValues } from './documentForm'

/** The name of a chosen file can be longer than the field lets anybody write. */
const LONGEST_NAME = 200

/** A document with its form: on the page of the library, and in the dialog for what was handed in. */
export const useDocumentEditing = (opened: () => OpenedItem, leave: () => Promise<unknown>) => {
  const shown = useShownItem<LibraryDocument>(FilesForClients, opened)
  const { id, waits } = shown

  const save = async (values: DocumentValues, start: DocumentValues) => {
    const [content, before] = [contentOf(values), contentOf(start)]
    if (!id.value) {
      const document = { ...content, docId: values.docId! }
      if (needsApproval.value) return call('addDocumentToValidate', document)
      return call('addDocument', document, notificationOf(values))
    }
    if (waits.value) return call('updateDocToValidate', content, id.value, before)
    return call(needsApproval.value ? 'updateDocReturnValidation' : 'updateDoc', content, id.value, before)
  }

  const steps = useItemForm({
    leave,
    shown,
    save,
    values: valuesOf,
    texts: () => ({
      createdTitle: t('library.documents.NEWDOCUMENT'),
      created: t('library.documents.SUCCESS'),
      updated: t('library.documents.UPDATE'),
      waits: t('library.documents.VALDOCUMENT'),
      approve: t('library.nutrition.valcontent.VALDOCUMENT'),
      approved: t('library.documents.VALIDATEOK'),
    }),
    validate: ({ name, docId, audience, clientTags }) => ({
      name:
        (!name.trim() && t('library.documents.NONAME')) ||
        (name.length > LONGEST_NAME && t('sessionTypes.TOOLONG', { most: LONGEST_NAME })),
      docId: !id.value && !docId && t('library.documents.NOFILE'),
      clientTags: audience === 'tags' && !clientTags.length && t('modals.multipleAsign.NOTAGSTEXT'),
    }),
    approve: (documentId, version, values) =>
      call('validateDocument', documentId, notificationOf(values), version),
    remove: documentId =>
      removeItem({
        id: documentId,
        about: FilesForClients.findOne(documentId)?.name,
        text: t('library.documents.NOTRETURN'),
        removed: t('library.documents.DELETEOK'),
        action: version => call('removeDoc', documentId, version),
      }),
  })
  return { ...shown, ...steps }
}
