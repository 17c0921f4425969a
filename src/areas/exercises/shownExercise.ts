import { computed } from 'vue'
import type { Exercise } from '@/both/contract/exercises'
import { mayEditItem } from '@/both/libraryRules'
import { Exercises, ItemsToValidate } from '@/collections'
import { subscribe } from '@/core/connection'
import { needsApproval, professional } from '@/core/whoAmI'
import { opened } from './openers'

/** The exercise in the dialog: who has changed one goes on from the version that waits for approval. */
export const useShownExercise = () => {
  const id = computed(() => opened.value.exerciseId)
  subscribe('allItemsToValidate', () => (opened.value.validates || needsApproval.value ? [] : undefined))
  const waiting = computed(() => {
    const isWanted = id.value && (opened.value.validates || needsApproval.value)
    return isWanted ? (ItemsToValidate.findOne(id.value) as Exercise | undefined) : undefined
  })
  const exercise = computed(() => waiting.value ?? (id.value ? Exercises.findOne(id.value) : undefined))
  subscribe('exercisesImagesById', () => (exercise.value?.images ? [[...exercise.value.images]] : undefined))
  const mayEdit = computed(() => !exercise.value || mayEditItem(exercise.value, professional.value))
  return { id, exercise, waits: computed(() => !!waiting.value), mayEdit }
}
