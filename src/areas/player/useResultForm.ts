import { computed, ref, type Ref } from 'vue'
import { t } from '@/i18n'
import { focusFirstError, useInvalidInputs } from '@/kit/forms'
import { changeResultDraft, type ResultDraft } from './runStorage'
import { mayShare, type GroupTask } from './sharing'

/**
 * The parts that the result forms of workouts and cardio have in common. `field` returns a model that keeps the typed
 * value on this device until the server has the result. `submit` checks the fields, and whether the client has chosen
 * who may see the result.
 */
export const useResultForm = <Values extends ResultDraft>(
  draftId: () => string,
  task: () => GroupTask,
  values: Ref<Values>,
  send: () => Promise<unknown>,
) => {
  const field = <Name extends keyof Values>(name: Name) =>
    computed({
      get: () => values.value[name],
      set: value => changeResultDraft(draftId(), { [name]: value } as ResultDraft),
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
