import { watch } from 'vue'
import { isSame } from '@/both/edits'
import type { Professional } from '@/both/contract/core'
import { professional } from '@/core/whoAmI'
import { t } from '@/i18n'
import { useForm, type FormSteps } from '@/kit/forms'
import { showSuccess } from '@/kit/messages'

type WithoutAbout<Steps> = Steps extends unknown
  ? Omit<Steps, 'about'> & { about?: Steps['about' & keyof Steps] }
  : never
type Steps<Values extends object> = WithoutAbout<FormSteps<Values, unknown>>

export const saySaved = () => showSuccess(t('profactivate.PERFECT'), t('profileprof.edit.UPDATE'))

/**
 * One of the many forms that stand on the own document. Each sends its own changes; while nothing has been typed, it
 * shows what is stored, also when that changes elsewhere. `saved` says it in other words.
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
      // The server may have stored it in another form.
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
