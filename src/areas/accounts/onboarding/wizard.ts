import { ref, watch } from 'vue'
import { onBeforeRouteUpdate } from 'vue-router'
import { isMobile } from '@/kit/widths'
import { useAction } from '@/kit/actions'
import { focusFirstError } from '@/kit/forms'
import { alertMessage, showSuccess, toast } from '@/kit/messages'
import { go, homeOfRole, router } from '@/core/routing'
import { professional } from '@/core/whoAmI'
import { t } from '@/i18n'
import { forgetInput, reachedStage } from './resumeOnboarding'

type Save = () => Promise<unknown>

/**
 * Saves the steps of the wizard in the background, so that the user does not wait. Call `saveMissingStages` before the
 * onboarding ends: it saves the failed steps again.
 */
export const useStageSaves = () => {
  const unsaved = new Map<number, Save>()

  const saveStage = (stage: number, save: Save) => {
    unsaved.set(stage, save)
    save().then(
      () => unsaved.get(stage) === save && unsaved.delete(stage),
      error =>
        console.error(`Step ${stage} was not saved. It will be saved at the end of the onboarding.`, error),
    )
  }
  const saveMissingStages = async () => {
    for (const [stage, save] of [...unsaved].sort(([one], [other]) => one - other)) {
      await save()
      unsaved.delete(stage)
    }
  }
  return { saveStage, saveMissingStages }
}

/**
 * Moves between the steps of the wizard. `leave` contains a function for each step except the last. The function checks
 * and saves the step, and returns false if the user must correct the step first. Each step is an entry in the browser's
 * history, so "back" shows the previous step. "Forward" does nothing, because it would skip the checks.
 */
export const useWizard = (leave: (() => boolean | Promise<boolean>)[], finish: () => Promise<unknown>) => {
  const step = ref(0)
  onBeforeRouteUpdate(({ query }) => {
    step.value = Math.min(step.value, Number(query.step ?? 0))
  })
  const openNextStep = () =>
    router.push({ query: { ...router.currentRoute.value.query, step: ++step.value } })
  const nextAction = useAction(async () => {
    const isLast = step.value === leave.length
    if (isLast) await finish()
    else if (await leave[step.value]!()) return openNextStep()
    return focusFirstError()
  })
  const stage = () => professional.value && reachedStage(professional.value)
  // Leaves the wizard if the onboarding was completed in another window. Saving the steps of this window would change
  // data that clients can already see.
  watch(stage, (now, before) => {
    if (now !== Infinity || before === undefined || nextAction.busy.value) return
    toast(t('profileprof.complete.CHANGEINPROFILE'), {
      title: t('profileprof.complete.ENDEDELSEWHERE'),
      next: { label: t('generalwords.MYPROFILE'), run: () => go('editProfileProfessional') },
    })
    void router.replace({ name: homeOfRole() })
  })
  const back = () => {
    step.value--
    router.back()
  }
  return { step, next: nextAction.run, back, busy: nextAction.busy }
}

export const enterDashboard = async () => {
  forgetInput()
  showSuccess(t('profactivate.PERFECT'), t('profileprof.complete.UPDATEPROFILE'))
  if (isMobile.value) {
    const text = `${t('profileprof.complete.RECOMMEND')} 💻\n\n${t('profileprof.complete.WHY')} 🚀`
    await alertMessage(t('profileprof.complete.FIRSTEXPERIENCE'), text)
  }
  await go('dashboardProfessional')
}
