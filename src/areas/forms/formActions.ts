import { removeItem } from '@/areas/library'
import type { Form } from '@/both/contract/forms'
import { mayEditItem } from '@/both/libraryRules'
import { Forms } from '@/collections'
import { call } from '@/core/connection'
import { permissions, professional } from '@/core/whoAmI'
import { t } from '@/i18n'

export const mayEditForm = (form: Form) => permissions.value.addForms && mayEditItem(form, professional.value)

export const deleteForm = (formId: string) =>
  removeItem({
    id: formId,
    isGiven: true,
    about: Forms.findOne(formId)?.name,
    text: t('library.nutrition.form.NOTRETURN'),
    removed: t('library.nutrition.form.DELETEOK'),
    action: () => call('deleteForm', formId),
  })
