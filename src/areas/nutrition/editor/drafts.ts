import type { PlanContent } from '@/both/contract/nutritionPlans'
import { needsApproval } from '@/core/whoAmI'
import { t } from '@/i18n'
import { draftsOf, offerDrafts, type FormDraft } from '@/kit/drafts'
import { openPlanEditor, type PlanPlace } from './openers'

/** What is not saved yet survives a reload, and is offered again where it belongs. */
export const planDrafts = draftsOf<FormDraft<PlanPlace, PlanContent>>('autoSaveNutriPlan-')

const offer = (isWanted: (place: PlanPlace) => boolean, saved?: (planId: string) => unknown) =>
  offerDrafts(planDrafts, {
    isWanted,
    textsOf: ({ values }) => ({
      title: t('modals.newnutrition.NOTSAVED'),
      text: t('library.nutrition.nutritionplans.CONTINUE', {
        name: values.name || t('library.activity.workouts.NONAME'),
      }),
    }),
    goOn: ({ place }) => openPlanEditor({ place, saved }),
  })

/** What was sent back since stands in no list any more, where its author could go on with it. */
export const offerLibraryDraft = () =>
  offer(({ kind }) => kind === 'library' || (kind === 'approval' && needsApproval.value))
export const offerClientPlanDraft = (clientId: string, saved?: (planId: string) => unknown) =>
  offer(place => 'clientId' in place && place.clientId === clientId, saved)
