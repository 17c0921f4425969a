import { updateOrCreate } from '@/areas/library'
import type { Form, FormContent } from '@/both/contract/forms'
import { randomId } from '@/both/ids'
import { Forms } from '@/collections'
import { call } from '@/core/connection'
import { t } from '@/i18n'
import { closeDialog } from '@/kit/dialogs'
import { useForm, useOpenedDocument } from '@/kit/forms'
import { showSuccess } from '@/kit/messages'
import { mayEditForm } from './formActions'
import { openedForm } from './openers'

/** A question in the editor. `key` identifies it, because two questions may have the same text. */
export interface EditedQuestion {
  key: string
  question: string
}
export interface FormValues {
  name: string
  automatic: boolean
  questions: EditedQuestion[]
  /** The text in the field for the next question, which is not in the list yet. */
  next: string
}

const valuesOf = (form?: Form): FormValues => ({
  name: form?.name ?? '',
  automatic: !!form?.automatic,
  questions: (form?.questions ?? []).map(({ question }, at) => ({ key: String(at), question })),
  next: '',
})

export const withNext = ({ questions, next }: FormValues): EditedQuestion[] =>
  next.trim() ? [...questions, { key: randomId(), question: next.trim() }] : questions

/** Returns the content that the server stores. Includes the text in the field for the next question. */
const contentOf = (values: FormValues): FormContent => ({
  name: values.name.trim(),
  automatic: values.automatic,
  questions: withNext(values).map(({ question }) => ({ question })),
})

/**
 * Lets the user create and change a form of the library, which is a list of questions. `edited` is the stored form. It
 * is undefined for a new form, and if the user may not edit the form.
 */
export const useFormEditing = () => {
  const edited = useOpenedDocument(
    () => openedForm.value,
    opened => {
      const form = opened.mode === 'edit' ? Forms.findOne(opened.formId) : undefined
      return form && mayEditForm(form) ? form : undefined
    },
  )
  const editing = useForm(() => valuesOf(edited.value), {
    about: () => !('form' in openedForm.value) && edited.value?._id,
    validate: values => ({
      name: !values.name.trim() && t('modals.forms.FORMERRORTEXT'),
      next: !withNext(values).length && t('modals.forms.FORMNOQUESTIONTEXT'),
    }),
    isStored: () => openedForm.value.mode === 'edit',
    save: values => call('addFormQuestions', contentOf(values)),
    change({ edited, start }) {
      const [content, { formId }] = [contentOf(edited), openedForm.value as { formId: string }]
      return updateOrCreate(
        () => call('updateForm', { ...content, _id: formId }, contentOf(start)),
        () => call('addFormQuestions', content),
      )
    },
    refusals: { 'form-already-exists': 'name' },
    async saved() {
      await closeDialog('viewFormsModal')
      showSuccess(t('dashboard.swal.GREAT'), t('modals.forms.FORMSAVED'))
    },
  })
  return { edited, editing }
}
