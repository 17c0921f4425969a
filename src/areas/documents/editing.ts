import { computed } from 'vue'
import { removeItem, updateOrCreate, useItemForm, useShownItem, type OpenedItem } from '@/areas/library'
import type { DocumentContent, LibraryDocument } from '@/both/contract/documents'
import type { Saved } from '@/both/contract/library'
import { FilesForClients } from '@/collections'
import { call } from '@/core/connection'
import { needsApproval } from '@/core/whoAmI'
import { t } from '@/i18n'
import { contentOf, notificationOf, valuesOf, type DocumentValues } from './documentForm'

/**
 * The maximum length of a name. The name field has the same limit, but a name that is taken from a file can be longer.
 */
const LONGEST_NAME = 200

/**
 * The form to create and change a document. Used by the page in the library, and by the dialog for documents that wait
 * for approval.
 */
export const useDocumentEditing = (opened: () => OpenedItem, leave: () => Promise<unknown>) => {
  const shown = useShownItem<LibraryDocument>(FilesForClients, opened)
  const { id, item, waits } = shown
  /**
   * The stored document. Undefined if the document is new or was deleted. A deleted document has lost its file, so the
   * user has to choose a new file before saving the document again.
   */
  const stored = computed(() =>
    waits.value || FilesForClients.findOne(id.value ?? '') ? item.value : undefined,
  )
  const newFileId = (docId?: string) => (docId === item.value?.docId ? undefined : docId)

  const create = (values: DocumentValues) => {
    const document = { ...contentOf(values), docId: values.docId! }
    if (needsApproval.value) return call('addDocumentToValidate', document)
    return call('addDocument', document, notificationOf(values))
  }
  const update = (documentId: string, content: DocumentContent, before: DocumentContent) => {
    if (waits.value) return call('updateDocToValidate', content, documentId, before)
    const method = needsApproval.value ? 'updateDocReturnValidation' : 'updateDoc'
    return call(method, content, documentId, before)
  }
  const save = async (values: DocumentValues, start: DocumentValues) => {
    const { value: documentId } = id
    if (!documentId) return create(values)
    return updateOrCreate<Saved | void>(
      () => update(documentId, contentOf(values), contentOf(start)),
      () => create(values),
    )
  }

  const itemForm = useItemForm({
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
      docId: !stored.value && !newFileId(docId) && t('library.documents.NOFILE'),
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
  const file = computed({
    get: () => newFileId(itemForm.form.values.docId),
    set: docId => (itemForm.form.values.docId = docId),
  })
  return { ...shown, ...itemForm, stored, file }
}
