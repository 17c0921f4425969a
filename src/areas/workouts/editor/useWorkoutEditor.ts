/**
 * The editor of workouts opens workouts from several places: the library, the approval queue, a client's calendar or a
 * program. `../openers.ts` names the place, `source.ts` loads the workout from there, and `saving.ts` saves it there.
 * `drafts.ts` keeps unsaved changes on this device. This file connects these parts.
 */
import { computed, reactive } from 'vue'
import { useApproval, type Approval } from '@/areas/library'
import type { WorkoutContent, WorkoutCopy } from '@/both/contract/workouts'
import { isSame } from '@/both/edits'
import { copy } from '@/both/frozen'
import { isTooLong, LONGEST_ITEMS, MOST_ITEMS } from '@/both/sizes'
import { withOwnIds } from '@/both/workoutItems'
import { needsApproval } from '@/core/whoAmI'
import { t } from '@/i18n'
import { useDraftEditor } from '@/kit/drafts'
import { useForm } from '@/kit/forms'
import type { WorkoutPlace } from '../openers'
import { workoutDrafts, type WorkoutValues } from './drafts'
import {
  approveWorkout,
  contentOf,
  isNameTaken,
  saveWorkout,
  alsoSaveInLibrary,
  type Success,
} from './saving'
import { useSource, type Source } from './source'

/** Returns the values of the form. The `mode` of a new workout is undefined until the user has chosen a structure. */
const valuesOf = (workout?: WorkoutCopy): WorkoutValues => ({
  name: workout?.name ?? '',
  description: workout?.description ?? '',
  mode: workout ? (workout.mode ?? 'standard') : undefined,
  exercises: copy(withOwnIds(workout?.exercises ?? [])),
  alsoInLibrary: false,
})

/**
 * Returns the workout as it was before the edit, so that the server can find what the user has changed. `start`
 * contains the values of the form before the edit. If `stored` has the same values, returns `stored` itself, because
 * older workouts have another format than the form.
 */
const sourceAtStart = (stored: Source, start: WorkoutValues): Source => {
  const { workout, event } = stored
  const content = contentOf(start)
  if (workout && isSame(contentOf(valuesOf(workout)), content)) return stored
  return {
    workout: { ...workout, ...content },
    event: event && { ...event, title: content.name, workout: { ...event.workout, ...content } },
  }
}

/**
 * Whether the workout is already on a day of a calendar or a program. If the user has changed nothing, such a workout
 * is not saved, because saving would create another version, or a copy in the library.
 */
const isExistingTask = (place: WorkoutPlace) =>
  place.kind === 'event' || (place.kind === 'program' && !!place.taskId)

/**
 * The state of the workout editor: the form, its draft on this device, and the approval. Used by the dialog and by the
 * library's page.
 */
export const useWorkoutEditor = (
  place: () => WorkoutPlace | undefined,
  onEnd: (success?: Success) => unknown,
) => {
  const stored = useSource(place)
  const idToApprove = () => {
    const shown = place()
    return shown?.kind === 'approval' ? shown.workoutId : undefined
  }
  const form = useForm(() => valuesOf(stored.source.value.workout), {
    about: 'ownDrafts',
    validate: ({ name, description, exercises, alsoInLibrary }) => ({
      name:
        (!name.trim() && t('modals.viewworkout.NONAME')) ||
        (((!stored.source.value.workout && place()?.kind !== 'event') || alsoInLibrary) &&
          isNameTaken(name) &&
          t('modals.viewworkout.NAMETAKEN')),
      description: !description?.trim() && t('modals.viewworkout.NODESCRIPTION'),
      exercises:
        (exercises.length > MOST_ITEMS || isTooLong(exercises, LONGEST_ITEMS)) &&
        t('modals.viewworkout.TOOBIG'),
    }),
    async change({ edited, changes, start }) {
      if ((approval.isStoring() || isExistingTask(place()!)) && !Object.keys(changes).length) return undefined
      const sourceBefore = sourceAtStart(stored.source.value, start)
      const success = await saveWorkout(place()!, contentOf(edited), sourceBefore, editing.sender())
      return edited.alsoInLibrary && success ? alsoSaveInLibrary(edited, success) : success
    },
    saved: success => approval.isStoring() || onEnd(success),
  })
  const editing = useDraftEditor(form, {
    drafts: workoutDrafts,
    place,
    stored,
    canBeNew: ({ kind }) => kind !== 'approval' || needsApproval.value,
    showsNewest: () => !!idToApprove() && !needsApproval.value,
    filled: () => approval.shown(),
  })
  const approval: Approval = useApproval({
    id: idToApprove,
    question: () => t('library.nutrition.valcontent.VALIDATEWORKOUT'),
    form,
    showNewest: editing.refill,
    approve: approveWorkout,
    approved: onEnd,
  })

  return reactive({
    form,
    approval,
    /** Sets the structure of a new workout. This is not treated as an unsaved change. */
    start: (mode: WorkoutContent['mode']) => form.fill({ ...copy(form.values), mode }),
    phase: editing.phase,
    begin: editing.begin,
    end: editing.end,
    isResumed: editing.isResumed,
    restart: editing.restart,
    waits: stored.waits,
    error: stored.error,
    isSimple: computed(() => form.values.mode === 'simple'),
  })
}
export type WorkoutEditor = ReturnType<typeof useWorkoutEditor>
