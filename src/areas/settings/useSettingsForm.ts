import { watch } from 'vue'
import { isSame } from '@/both/edits'
import type { Professional } from '@/both/contract/core'
import { professional } from '@/core/whoAmI'
import { t } from '@/i18n'
import { useForm, type FormOptions } from '@/kit/forms'
import { showSuccess } from '@/kit/messages'

type WithoutAbout<Steps> = Steps extends unknown
  ? Omit<Steps, 'about'> & { about?: Steps['about' & keyof Steps] }
  : never
type Steps<Values extends object> = WithoutAbout<FormOptions<Values, unknown>>

export const saySaved = () => showSuccess(t('profactivate.PERFECT'), t('profileprof.edit.UPDATE'))

/**
 * A form that edits a part of the signed-in trainer's own document, for example a setting. As long as the user has not
 * changed anything, the form shows changes from other windows and devices. `saved` replaces the default success
 * message.
 */
export const useSettingsForm = <Values extends object>(
  read: (own: Professional) => Values,
  { saved = saySaved, ...steps }: Steps<Values>,
) => {
  const stored = () => read(professional.value!)
  const form = useForm<Values, unknown>(stored, {
    about: 'own',
    ...steps,
    saved(result, values) {
      // Fills the form again, because the server may have stored the values in another format.
      if (!form.dirty) form.fill()
      return saved(result, values)
    },
  })
  watch(
    () => professional.value && stored(),
    now => {
      if (now && !form.dirty && !form.busy && !isSame(now, form.values)) form.fill()
    },
  )
  return form
}
