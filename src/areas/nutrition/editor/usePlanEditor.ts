/**
 * The editor of nutrition plans opens plans from several places: the library, the approval queue or a client.
 * `openers.ts` names the place, `source.ts` loads the plan from there, and `saving.ts` saves it there. `drafts.ts`
 * keeps unsaved changes on this device. This file connects these parts for the dialog.
 */
import { computed, reactive, ref, toRaw } from 'vue'
import { useApproval, type Approval } from '@/areas/library'
import type { Meal, PlanContent } from '@/both/contract/nutritionPlans'
import { isSame } from '@/both/edits'
import { copy } from '@/both/frozen'
import { mayEditItem } from '@/both/libraryRules'
import { newPlan, toEditablePlan } from '@/both/nutrition'
import { isTooLong, LONGEST_PLAN } from '@/both/sizes'
import { needsApproval, professional } from '@/core/whoAmI'
import { t } from '@/i18n'
import { useDraftEditor } from '@/kit/drafts'
import { useForm } from '@/kit/forms'
import { chooseOption, withChosenOptions, type ChosenOptions } from '../amounts'
import { planDrafts } from './drafts'
import type { PlanPlace } from './openers'
import { approvePlan, savePlan, type Success } from './saving'
import { useSource, type Source } from './source'
import { excludeMeasuresFromReactivity } from './rawMeasures'

const valuesOf = (plan?: Source): PlanContent =>
  plan ? copy(toEditablePlan(plan)) : newPlan(t('modals.newnutrition.MEAL1'))

/** Trims the texts and removes empty recipe slots before saving. */
const toStore = (values: PlanContent): PlanContent => ({
  ...copy(values),
  name: values.name.trim(),
  description: values.description.trim(),
  meals: values.meals.map(meal => ({
    ...copy(meal),
    option: meal.option.map(option => ({ ...copy(option), recipes: option.recipes.filter(Boolean) })),
  })),
})

/** The state of the plan editor: the form, its draft on this device, the approval, and the options on the screen. */
export const usePlanEditor = (
  place: () => PlanPlace | undefined,
  finished: (success: Success) => unknown,
) => {
  const stored = useSource(place)
  const idToApprove = () => {
    const openedPlace = place()
    return openedPlace?.kind === 'approval' ? openedPlace.planId : undefined
  }
  /**
   * The options that are on the screen, one for each meal. Showing another option is not an unsaved change, but when
   * the plan is saved, these options become the selected options of the plan.
   */
  const visibleOptions = ref<ChosenOptions>({})
  const withVisibleOptions = (values: PlanContent) => ({
    ...values,
    meals: withChosenOptions(values.meals, visibleOptions.value),
  })
  const form = useForm(() => valuesOf(stored.source.value), {
    about: 'ownDrafts',
    validate: values => ({
      name: !values.name.trim() && t('modals.newnutrition.NONAME'),
      meals: isTooLong(values, LONGEST_PLAN) && t('modals.newnutrition.TOOBIG'),
    }),
    async change({ edited, start }): Promise<Success | undefined> {
      const shown = withVisibleOptions(edited)
      if (approval.isStoring() && isSame(shown, start)) return undefined
      return savePlan(place()!, toStore(shown), toStore(start), editing.sender())
    },
    saved: success => approval.isStoring() || finished(success!),
  })
  const editing = useDraftEditor(form, {
    drafts: planDrafts,
    place,
    stored,
    visibleValues: withVisibleOptions,
    canBeNew: ({ kind }) => kind !== 'approval' || needsApproval.value,
    showsNewest: () => !!idToApprove() && !needsApproval.value,
    filled() {
      visibleOptions.value = {}
      approval.shown()
      excludeMeasuresFromReactivity(toRaw(form.values).meals)
    },
  })
  const approval: Approval = useApproval({
    id: idToApprove,
    question: () => t('library.nutrition.valcontent.VALPLAN'),
    form,
    showNewest: editing.refill,
    approve: approvePlan,
    approved: finished,
  })

  return reactive({
    form,
    visibleOptions,
    showOption: (meal: Meal, option: number) =>
      (visibleOptions.value = chooseOption(visibleOptions.value, meal, option)),
    approval,
    phase: editing.phase,
    begin: editing.begin,
    end: editing.end,
    isResumed: editing.isResumed,
    restart: editing.restart,
    waits: stored.waits,
    error: stored.error,
    /** True for library plans that the user may not edit. */
    isReadOnly: computed(() => {
      const { source } = stored
      return place()?.kind === 'library' && !!source.value && !mayEditItem(source.value, professional.value)
    }),
  })
}
export type PlanEditor = ReturnType<typeof usePlanEditor>
