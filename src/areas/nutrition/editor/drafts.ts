import type { PlanContent } from '@/both/contract/nutritionPlans'
import { needsApproval } from '@/core/whoAmI'
import { t } from '@/i18n'
import { draftsOf, offerDrafts, type FormDraft } from '@/kit/drafts'
import { openPlanEditor, type PlanPlace } from './openers'

/**
 * Unsaved plans on this device. They survive a reload. The library or the page of the client offers to continue them.
 */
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
    resume: ({ place }) => openPlanEditor({ place, saved }),
  })

/**
 * Offers the unsaved library plans. Collaborators can also continue drafts of plans that wait for approval: if such a
 * plan was rejected, it is in no list, and the draft could not be opened otherwise.
 */
export const offerLibraryDraft = () =>
  offer(({ kind }) => kind === 'library' || (kind === 'approval' && needsApproval.value))
export const offerClientPlanDraft = (clientId: string, saved?: (planId: string) => unknown) =>
  offer(place => 'clientId' in place && place.clientId === clientId, saved)
