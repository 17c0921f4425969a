/**
 * A run is a workout in the player: a client trains it, or a trainer records it for a client. `useRun` combines the
 * stored workout with the values that were recorded on this device and are not saved yet. It also notices values that
 * others have saved in the meantime. `useFinish.ts` saves the result. Used by `workoutView.vue` for clients, and by
 * `completeWorkoutProfessional.vue` for trainers.
 */
import { computed, reactive } from 'vue'
import { exercisesIn } from '@/areas/workouts'
import type { SupersetMember } from '@/both/contract/workouts'
import { isSame } from '@/both/sameness'
import {
  completeStart,
  removeOwnResults,
  findConflicts,
  applyResults,
  keepOwnResults,
  removeConflicts,
} from '@/both/workoutResults'
import { subscribe } from '@/core/connection'
import { isRole } from '@/core/whoAmI'
import { beginningOf, keepBeginning, keepRecording, keptRecording, markRun, startOfRun } from './keptRun'
import {
  completeAll,
  recordStatus,
  recordValue,
  type Measure,
  type Recording,
  type SeriesPlace,
} from './recording'
import { useTask } from './useTask'

export type Run = ReturnType<typeof useRun>
export type Result = SupersetMember['result']

/**
 * The state of a workout in the player, called a run. Each value that the user records is kept on this device at once,
 * and shown in place of the stored one.
 */
export const useRun = (eventId: () => string | undefined, postId?: () => string | undefined) => {
  const { createEventFromPost, ...task } = useTask(eventId, postId)
  subscribe('exercisesClientByCalEventId', () => (eventId() ? [eventId()] : undefined))

  const { event, post, taskId } = task
  const workout = computed(() => event.value?.workout ?? post.value?.workout)
  const kept = computed(() => (taskId.value ? keptRecording(taskId.value) : undefined))
  /**
   * The stored items with the user's values. They also follow values that others record, and the trainer's changes to
   * the plan. Items that are equal to the previous ones keep their identity, so Vue does not render them again.
   */
  const recording = computed<Recording>(before => {
    const stored = workout.value?.exercises
    const items = stored && kept.value ? applyResults(stored, kept.value) : (stored ?? kept.value ?? [])
    return items.map((item, at) => (isSame(item, before?.[at]) ? before![at]! : item))
  })

  const keep = (change: (own: Recording) => Recording) => {
    if (!kept.value) keepBeginning(taskId.value, workout.value?.exercises ?? [])
    keepRecording(taskId.value, change(keepOwnResults(recording.value, kept.value ?? [])))
    if (!event.value?.completed) markRun(taskId.value)
  }

  const start = async () => {
    const id = await createEventFromPost()
    markRun(id ?? taskId.value)
    return id
  }

  /** Trainers record without starting the workout. A completed workout can be changed without starting it again. */
  const isRunning = computed(
    () => !isRole('client') || !!event.value?.completed || (!!taskId.value && !!startOfRun(taskId.value)),
  )
  /** True if there is nothing to record before the result form: simple workouts, and workouts without exercises. */
  const isSimple = computed(
    () => workout.value?.mode === 'simple' || !recording.value.some(item => exercisesIn(item).length),
  )

  /**
   * False while only a list has loaded the workout, without its items. If the event was removed from the calendar, the
   * values on this device are enough.
   */
  const isKnown = computed(() => !!workout.value?.exercises || !!kept.value)

  /** The stored values, except those that the user has changed here. */
  const begun = computed(() => removeOwnResults(workout.value?.exercises ?? [], kept.value ?? []))
  /** `begun`, but with the values that the user saw before changing them. */
  const seen = computed(() => {
    const before = beginningOf(taskId.value)
    return before ? completeStart(begun.value, before) : begun.value
  })

  return reactive({
    ...task,
    workout,
    recording,
    isRunning,
    isSimple,
    isKnown,
    isLoading: computed(() => !isKnown.value && !task.isReady.value),
    start,
    setValue: (place: SeriesPlace, measure: Measure, value: string) =>
      keep(own => recordValue(own, place, measure, value)),
    setStatus: (item: number, status: 'completed' | 'missed') => keep(own => recordStatus(own, item, status)),
    /** The items to save. */
    results: computed(() => (isSimple.value ? completeAll(recording.value) : recording.value)),
    /**
     * Tells the server what the user has changed. For clients, it does not contain the values before their changes: the
     * server then always stores what they have recorded.
     */
    begun: computed(() => (isRole('client') ? begun.value : seen.value)),
    /** Returns the items for which both the user and others have recorded different values. */
    twice: () => findConflicts(workout.value?.exercises ?? [], recording.value, seen.value),
    settleTwice: (twice: Recording, isMine: boolean) => {
      keepBeginning(taskId.value, workout.value?.exercises ?? [])
      if (!isMine) keepRecording(taskId.value, removeConflicts(kept.value ?? [], twice))
    },
  })
}
