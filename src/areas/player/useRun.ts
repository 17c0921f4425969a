/**
 * A run is a workout in the player: a client trains, or a trainer records the workout for a client. `useRun` combines
 * the workout on the server with the values that were recorded on this device and are not saved yet. It also detects
 * values that others have saved in the meantime. `useFinish.ts` saves the result.
 *
 * Used by `workoutView.vue` for clients, and by `completeWorkoutProfessional.vue` for trainers.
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

/** Returns the state of a workout in the player. `postId` is set if the client opened the workout from a group's post. */
export const useRun = (eventId: () => string | undefined, postId?: () => string | undefined) => {
  const { createEventFromPost, ...task } = useTask(eventId, postId)
  subscribe('exercisesClientByCalEventId', () => (eventId() ? [eventId()] : undefined))

  const { event, post, taskId } = task
  const workout = computed(() => event.value?.workout ?? post.value?.workout)
  const kept = computed(() => (taskId.value ? keptRecording(taskId.value) : undefined))
  /**
   * The stored items with the user's values. Updated when others record values or the trainer changes the plan. Items
   * without changes stay the same objects, so Vue does not render them again.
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

  /**
   * Whether the user can record values. Clients must start the workout first, unless they change the result of a
   * completed one.
   */
  const isRunning = computed(
    () => !isRole('client') || !!event.value?.completed || (!!taskId.value && !!startOfRun(taskId.value)),
  )
  /** True if the items have no fields to record values: in simple workouts, and in workouts without exercises. */
  const isSimple = computed(
    () => workout.value?.mode === 'simple' || !recording.value.some(item => exercisesIn(item).length),
  )

  /**
   * Whether the items of the workout are known. A list on another screen may have loaded the workout without its items.
   * If the event was removed from the calendar, the values on this device are enough.
   */
  const isKnown = computed(() => !!workout.value?.exercises || !!kept.value)

  /** The stored items without the results that the user has changed. */
  const begun = computed(() => removeOwnResults(workout.value?.exercises ?? [], kept.value ?? []))
  /** The stored items. Where the user has changed a value, they contain the value from before the change. */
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
    /** The items with their results, to save them. */
    results: computed(() => (isSimple.value ? completeAll(recording.value) : recording.value)),
    /**
     * The items before the user's changes. The server compares them with `results` to find what the user has changed.
     * For clients, the values that they have replaced are missing: the server then stores their values in any case.
     */
    begun: computed(() => (isRole('client') ? begun.value : seen.value)),
    /** Returns the items for which the user and others have recorded different values. */
    twice: () => findConflicts(workout.value?.exercises ?? [], recording.value, seen.value),
    settleTwice: (twice: Recording, isMine: boolean) => {
      keepBeginning(taskId.value, workout.value?.exercises ?? [])
      if (!isMine) keepRecording(taskId.value, removeConflicts(kept.value ?? [], twice))
    },
  })
}
