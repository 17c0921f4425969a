import { computed, reactive, ref, watch } from 'vue'
import type { WorkoutContent, WorkoutCopy } from '@/both/contract/workouts'
import { mergeEdit } from '@/both/edits'
import { copy } from '@/both/frozen'
import { isTooLong, LONGEST_ITEMS, MOST_ITEMS } from '@/both/sizes'
import { withOwnIds } from '@/both/workoutItems'
import { t } from '@/i18n'
import type { Writing } from '@/kit/drafts'
import { useAutosave, useForm } from '@/kit/forms'
import { useReadVersion } from '@/areas/library'
import type { WorkoutPlace } from '../openers'
import { workoutDrafts, type WorkoutDraft } from './drafts'
import { approveWorkout, contentOf, isNameTaken, saveWorkout, withCopy, type Success } from './saving'
import { useSource, type Source } from './source'

/** A new workout gets its mode when the structure is chosen. */
const valuesOf = (workout?: WorkoutCopy): WorkoutContent => ({
  name: workout?.name ?? '',
  description: workout?.description ?? '',
  mode: workout ? (workout.mode ?? 'standard') : undefined,
  exercises: copy(withOwnIds(workout?.exercises ?? [])),
})

/** On a day: saved as it was, it is neither a new version nor a new workout of the library. */
const standsAlready = (place: WorkoutPlace) =>
  place.kind === 'event' || (place.kind === 'program' && !!place.taskId)

/** What the editor holds, whether it stands in a dialog or on a page of its own. */
export const useWorkoutEditor = (
  place: () => WorkoutPlace | undefined,
  ended: (success?: Success) => unknown,
) => {
  const stored = useSource(place)
  /** What the edit began with, as it is stored. */
  let begun: Source = {}
  const initialValues = () => {
    begun = stored.source.value
    return valuesOf(begun.workout)
  }

  let writing: Writing<WorkoutDraft> | undefined
  const alsoInLibrary = ref(false)
  let approves = false
  const isNew = () => !begun.workout || alsoInLibrary.value

  const form = useForm(initialValues, {
    validate: ({ name, description, exercises }) => ({
      name:
        (!name.trim() && t('modals.viewworkout.NONAME')) ||
        (isNew() && isNameTaken(name) && t('modals.viewworkout.NAMETAKEN')),
      description: !description?.trim() && t('modals.viewworkout.NODESCRIPTION'),
      exercises:
        (exercises.length > MOST_ITEMS || isTooLong(exercises, LONGEST_ITEMS)) &&
        t('modals.viewworkout.TOOBIG'),
    }),
    async change({ edited: values, changes }) {
      if (standsAlready(place()!) && !alsoInLibrary.value && !Object.keys(changes).length) return undefined
      keep()
      const success = await saveWorkout(place()!, contentOf(values), begun, writing!.call)
      if (approves) {
        // Should it be refused, the next try goes on from what was saved.
        begun = { workout: { ...begun.workout!, ...contentOf(values) } }
        return version.approve(read => approveWorkout(place()!, read))
      }
      return alsoInLibrary.value && success ? withCopy(values, success) : success
    },
    saved: success => ended(success),
  })

  const showNewest = () => {
    form.fill()
    version.shown()
  }
  const version = useReadVersion(() => {
    const shown = place()
    return shown?.kind === 'approval' ? shown.workoutId : undefined
  }, showNewest)

  const phase = ref<'loading' | 'gone' | 'open' | 'ended'>('ended')

  /** The news of others and what was left unfinished, joined. */
  const resume = ({ start, values }: WorkoutDraft) => {
    form.values = copy(mergeEdit(form.values, start, values, ({ mine }) => mine))
  }
  /** What was left unfinished of a workout of the library can be saved as a new one. */
  const isLost = () =>
    stored.isGone.value && !(writing?.left && ['library', 'newEvents'].includes(place()!.kind))
  const openWhenReady = () => {
    if (phase.value !== 'loading' || !writing || !stored.ready.value) return
    phase.value = isLost() ? 'gone' : 'open'
    showNewest()
    if (writing.left) resume(writing.left)
  }
  // Not `ready` alone: what another place has loaded already may be ready again before anybody saw it change.
  watch(() => phase.value === 'loading' && stored.ready.value, openWhenReady)

  /** Goes on with what was left unfinished of the same workout, if there is anything. */
  const begin = async () => {
    phase.value = 'loading'
    const wanted = place()!
    const found = await workoutDrafts.open(wanted)
    if (phase.value !== 'loading' || place() !== wanted) return found.leave()
    writing = found
    alsoInLibrary.value = !!found.left?.alsoInLibrary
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
    const draft = {
      place: place()!,
      start: valuesOf(begun.workout),
      values: copy(form.values),
      alsoInLibrary: alsoInLibrary.value,
    }
    writing?.keep(form.dirty ? draft : undefined)
  }
  useAutosave(() => [form.values, alsoInLibrary.value], keep)

  /** The owner's changes are stored first. */
  const approve = async () => {
    approves = true
    await form.submit()
    approves = false
  }
  /** A new workout has its structure from now on. */
  const start = (mode: WorkoutContent['mode']) => form.fill({ ...copy(form.values), mode })

  return reactive({
    form,
    approve,
    start,
    phase,
    alsoInLibrary,
    begin,
    end,
    waits: stored.waits,
    error: stored.error,
    isSimple: computed(() => form.values.mode === 'simple'),
  })
}
export type WorkoutEditor = ReturnType<typeof useWorkoutEditor>
