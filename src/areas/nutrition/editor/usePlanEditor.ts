import { computed, reactive, ref, toRaw, watch } from 'vue'
import { useReadVersion } from '@/areas/library'
import type { PlanContent } from '@/both/contract/nutritionPlans'
import { mergeEdit } from '@/both/edits'
import { copy } from '@/both/frozen'
import { mayEditItem } from '@/both/libraryRules'
import { newPlan, optionsOf, withEnergy } from '@/both/nutrition'
import { isTooLong, LONGEST_PLAN } from '@/both/sizes'
import { professional } from '@/core/whoAmI'
import { t } from '@/i18n'
import type { Writing } from '@/kit/drafts'
import { useAutosave, useForm } from '@/kit/forms'
import { planDrafts, type PlanDraft } from './drafts'
import type { PlanPlace } from './openers'
import { approvePlan, savePlan, type Success } from './saving'
import { useSource, type Source } from './source'
import { keepMeasuresStill } from './unchanging'

const valuesOf = (plan?: Source): PlanContent => {
  if (!plan) return newPlan(t('modals.newnutrition.MEAL1'))
  const { name, description = '', meals = [], valuesTarget } = plan
  return copy({
    ...{ name, description },
    valuesTarget: withEnergy(valuesTarget ?? { protein: 0, carbs: 0, fat: 0 }),
    meals: meals.map(meal => ({
      ...meal,
      option: [...optionsOf(meal)],
      selectedOption: meal.selectedOption ?? 0,
    })),
  })
}

/** A slot in which no recipe was chosen is nothing to store. */
const toStore = (values: PlanContent): PlanContent => ({
  ...copy(values),
  ...{ name: values.name.trim(), description: values.description.trim() },
  meals: values.meals.map(meal => ({
    ...copy(meal),
    option: meal.option.map(option => ({ ...copy(option), recipes: option.recipes.filter(Boolean) })),
  })),
})

/** What the editor holds, whatever it was opened for. Each change is kept on this device until it is saved. */
export const usePlanEditor = (place: () => PlanPlace | undefined, ended: (success: Success) => unknown) => {
  const stored = useSource(place)
  /** What the edit began with, as it is stored. */
  let begun: Source | undefined
  let first: PlanContent | undefined
  const initialValues = () => {
    begun = stored.source.value
    // The meals of a new plan get their ids once.
    first = begun ? valuesOf(begun) : (first ?? valuesOf())
    return first
  }

  let writing: Writing<PlanDraft> | undefined
  let approves = false
  /** What was stored on the way to an approval that was refused: the next try goes on from there. */
  let savedSoFar: PlanContent | undefined
  const form = useForm(initialValues, {
    validate: values => ({
      name: !values.name.trim() && t('modals.newnutrition.NONAME'),
      meals: isTooLong(values, LONGEST_PLAN) && t('modals.newnutrition.TOOBIG'),
    }),
    async change({ edited: values, changes, start }) {
      const isChanged = !!savedSoFar || Object.keys(changes).length > 0
      const from = savedSoFar ?? start
      savedSoFar = undefined
      keep()
      const success =
        approves && !isChanged
          ? undefined
          : await savePlan(place()!, toStore(values), toStore(from), writing!.call)
      if (!approves) return success!
      if (isChanged) savedSoFar = values
      return version.approve(read => approvePlan((place() as { planId: string }).planId, read))
    },
    saved: success => ended(success),
  })

  const showNewest = () => {
    savedSoFar = undefined
    form.fill()
    version.shown()
  }
  const version = useReadVersion(() => {
    const shown = place()
    return shown?.kind === 'approval' ? shown.planId : undefined
  }, showNewest)

  const phase = ref<'loading' | 'gone' | 'open' | 'ended'>('ended')

  /** The news of others and what was left unfinished, joined. */
  const resume = ({ start, values }: PlanDraft) => {
    form.values = copy(begun ? mergeEdit(form.values, start, values, ({ mine }) => mine) : values)
  }
  /** What was left unfinished can be saved as a new plan, and without its template. */
  const isLost = () =>
    stored.isGone.value && !(writing?.left && ['library', 'newForClient'].includes(place()!.kind))
  const openWhenReady = () => {
    if (phase.value !== 'loading' || !writing || !stored.ready.value) return
    phase.value = isLost() ? 'gone' : 'open'
    showNewest()
    if (writing.left) resume(writing.left)
    keepMeasuresStill(toRaw(form.values).meals)
  }
  watch(() => phase.value === 'loading' && stored.ready.value, openWhenReady)

  /** Goes on with what was left unfinished of the same plan, if there is anything. */
  const begin = async () => {
    first = undefined
    phase.value = 'loading'
    const wanted = place()!
    const found = await planDrafts.open(wanted)
    if (phase.value !== 'loading' || place() !== wanted) return found.leave()
    writing = found
    openWhenReady()
  }
  /** Closed, with or without a result: nothing is left to go on with. */
  const end = () => {
    if (phase.value === 'open') writing?.end()
    else writing?.leave()
    writing = undefined
    phase.value = 'ended'
  }

  const keep = () => {
    if (phase.value !== 'open') return
    const draft = { place: place()!, start: valuesOf(begun), values: copy(form.values) }
    writing?.keep(form.dirty ? draft : undefined)
  }
  useAutosave(() => form.values, keep)

  /** The owner's changes are stored first. */
  const approve = async () => {
    approves = true
    await form.submit()
    approves = false
  }

  return reactive({
    form,
    approve,
    phase,
    begin,
    end,
    waits: stored.waits,
    error: stored.error,
    /** A plan of the library that others have written. */
    isReadOnly: computed(() => {
      const { source } = stored
      return place()?.kind === 'library' && !!source.value && !mayEditItem(source.value, professional.value)
    }),
  })
}
export type PlanEditor = ReturnType<typeof usePlanEditor>
