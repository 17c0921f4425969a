import { computed, ref, type Ref } from 'vue'
import { t } from '@/i18n'
import { focusFirstError, useInvalidInputs } from '@/kit/forms'
import { keepDraft, type ResultDraft } from './keptRun'
import { mayShare, type FromGroup } from './sharing'

/**
 * Shared by all result forms: fields whose values are kept on this device until they are saved, and the question who
 * may see the result.
 */
export const useResultForm = <Values extends ResultDraft>(
  draftId: () => string,
  task: () => FromGroup,
  values: Ref<Values>,
  send: () => Promise<unknown>,
) => {
  const field = <Name extends keyof Values>(name: Name) =>
    computed({
      get: () => values.value[name],
      set: value => keepDraft(draftId(), { [name]: value } as ResultDraft),
    })

  const triedToSave = ref(false)
  const asksToShare = computed(() => mayShare(task()))
  const isUndecided = computed(() => asksToShare.value && !values.value.share)
  const shareError = computed(
    () => triedToSave.value && isUndecided.value && t('modals.workoutModal.INVALIDSHARE'),
  )

  const hasFaults = useInvalidInputs()
  const submit = async () => {
    triedToSave.value = true
    if (hasFaults()) return focusFirstError()
    if (isUndecided.value) return
    await send()
  }
  return { field, asksToShare, shareError, submit }
}
