import type { PlanContent } from '@/both/contract/nutritionPlans'
import { isSame } from '@/both/edits'
import { sessionKeys } from '@/core/session'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'
import { openPlanEditor, type PlanPlace } from './openers'

/** What is not saved yet survives a reload, and is offered again where it belongs. */
export interface PlanDraft {
  readonly place: PlanPlace
  /** What the edit began with. */
  readonly start: PlanContent
  readonly values: PlanContent
}

const drafts = sessionKeys<PlanDraft>('autoSaveNutriPlan-', { keep: 'account' })

/** The library has one draft, and so has each client: a client's copy has the id of the library's plan. */
const keyOf = (place: PlanPlace) => ('clientId' in place ? `client-${place.clientId}` : place.kind)

export const draftOf = (place: PlanPlace) => {
  const draft = drafts(keyOf(place)).value
  return draft && isSame(draft.place, place) ? draft : undefined
}
export const keepDraft = (draft: PlanDraft) => drafts(keyOf(draft.place)).set(draft)
export const forgetDraft = (place: PlanPlace) => void (draftOf(place) && drafts(keyOf(place)).clear())

/** Asks whether to go on with it; closing the question leaves it for the next time. */
const offer = async (key: string, saved?: (planId: string) => unknown) => {
  const draft = drafts(key).value
  if (!draft) return
  const answer = await confirm({
    icon: 'info',
    harmless: true,
    title: t('modals.newnutrition.NOTSAVED'),
    text: t('library.nutrition.nutritionplans.CONTINUE', {
      name: draft.values.name || t('library.activity.workouts.NONAME'),
    }),
    cancelLabel: t('kit.form.DISCARD'),
    confirmLabel: t('profileprof.complete.CONTINUE'),
  })
  if (answer === 'confirmed') openPlanEditor({ place: draft.place, saved })
  if (answer === 'refused') drafts(key).clear()
}

export const offerLibraryDraft = () => offer('library')
export const offerClientPlanDraft = (clientId: string, saved?: (planId: string) => unknown) =>
  offer(`client-${clientId}`, saved)
