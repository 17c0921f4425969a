import type { Form } from '@/both/contract/forms'
import { mayEditItem } from '@/both/libraryRules'
import { Forms } from '@/collections'
import { call } from '@/core/connection'
import { permissions, professional } from '@/core/whoAmI'
import { t } from '@/i18n'
import { askAndDo } from '@/kit/messages'

export const mayEditForm = (form: Form) => permissions.value.addForms && mayEditItem(form, professional.value)

export const deleteForm = (formId: string) =>
  askAndDo({
    about: Forms.findOne(formId)?.name,
    text: t('library.nutrition.form.NOTRETURN'),
    confirmLabel: t('kit.message.DELETE'),
    action: () => call('deleteForm', formId),
    success: { title: t('dashboard.swal.ELIMINATED'), text: t('library.nutrition.form.DELETEOK') },
  })
