import { openDocumentToApprove } from '@/areas/documents'
import { openExerciseToApprove } from '@/areas/exercises'
import { openFoodToApprove } from '@/areas/foods'
import { openPlanToApprove } from '@/areas/nutrition'
import { openProgramToApprove } from '@/areas/programs'
import { openRecipeToApprove } from '@/areas/recipes'
import { openVideoToApprove } from '@/areas/videos'
import { openWorkoutToApprove } from '@/areas/workouts'
import type { ItemKind } from '@/both/contract/library'
import { call } from '@/core/connection'
import { t } from '@/i18n'

interface Kind {
  label: () => string
  /** Opens the item in its editor. */
  open: (id: string) => unknown
  question: () => string
  approve: (id: string, version: Date | null) => Promise<unknown>
}

const food: Kind = {
  label: () => t('clients.clientside.nutrition.FOOD'),
  open: openFoodToApprove,
  question: () => t('dashboard.swal.VALIDATEFOOD'),
  approve: (id, version) => call('validateFood', id, version),
}

/** How to show, open and approve the items that collaborators submit for approval, by the `type` of the item. */
export const KINDS: Record<ItemKind, Kind> = {
  exercises: {
    label: () => t('library.activity.exercises.TITLE'),
    open: openExerciseToApprove,
    question: () => t('library.nutrition.valcontent.VALEXERCISE'),
    approve: (id, version) => call('validateExercise', id, version),
  },
  videoSessions: {
    label: () => t('clients.groups.VIDEOSESS'),
    open: openVideoToApprove,
    question: () => t('library.nutrition.valcontent.VALVIDEO'),
    approve: (id, version) => call('validateVideoSession', id, version),
  },
  Documents: {
    label: () => t('clients.groups.DOCUMENT'),
    open: openDocumentToApprove,
    question: () => t('library.nutrition.valcontent.VALDOCUMENT'),
    approve: (id, version) => call('validateDocument', id, false, version),
  },
  workouts: {
    label: () => t('clients.groups.WORKOUT'),
    open: openWorkoutToApprove,
    question: () => t('library.nutrition.valcontent.VALIDATEWORKOUT'),
    approve: (id, version) => call('validateWorkout', id, version),
  },
  programs: {
    label: () => t('clients.groups.PROGRAM'),
    open: openProgramToApprove,
    question: () => t('library.nutrition.valcontent.VALPROGRAM'),
    approve: (id, version) => call('validateProgram', id, version),
  },
  recipes: {
    label: () => t('library.nutrition.recipes.TITLE'),
    open: openRecipeToApprove,
    question: () => t('library.nutrition.valcontent.VALRECIPE'),
    approve: (id, version) => call('validateRecipe', id, version),
  },
  nutritionPlans: {
    label: () => t('library.nutrition.nutritionplans.TITLE'),
    open: openPlanToApprove,
    question: () => t('library.nutrition.valcontent.VALPLAN'),
    approve: (id, version) => call('validateNutritionPlan', id, version),
  },
  generic: food,
  specific: food,
  supplement: food,
}
