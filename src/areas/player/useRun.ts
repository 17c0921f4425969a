/**
 * A run is a workout in the player: a client trains, or a trainer records the workout for a client. `useRun` combines
 * the workout on the server with the values that were recorded on this device and are not saved yet. It also finds
 * conflicts with values that other users have saved. `useWorkoutResult.ts` saves the result.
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
import {
  itemsBeforeFirstChange,
  setItemsBeforeFirstChange,
  setLocalRecording,
  localRecording,
  markAsRunning,
  startOfRun,
} from './runStorage'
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
  const localItems = computed(() => (taskId.value ? localRecording(taskId.value) : undefined))
  /**
   * The stored items with the user's values. Updated when other users record values, or when the trainer changes the
   * plan. Items without changes stay the same objects, so Vue does not render them again.
   */
  const recording = computed<Recording>(before => {
    const stored = workout.value?.exercises
    const items =
      stored && localItems.value ? applyResults(stored, localItems.value) : (stored ?? localItems.value ?? [])
    return items.map((item, at) => (isSame(item, before?.[at]) ? before![at]! : item))
  })

  const changeRecording = (change: (own: Recording) => Recording) => {
    if (!localItems.value) setItemsBeforeFirstChange(taskId.value, workout.value?.exercises ?? [])
    setLocalRecording(taskId.value, change(keepOwnResults(recording.value, localItems.value ?? [])))
    if (!event.value?.completed) markAsRunning(taskId.value)
  }

  const start = async () => {
    const id = await createEventFromPost()
    markAsRunning(id ?? taskId.value)
    return id
  }

  /**
   * Whether the user can record values. Clients must start the workout first, unless the workout is already completed.
   */
  const isRunning = computed(
    () => !isRole('client') || !!event.value?.completed || (!!taskId.value && !!startOfRun(taskId.value)),
  )
  /** True if the items have no fields to record values: in simple workouts, and in workouts without exercises. */
  const isSimple = computed(
    () => workout.value?.mode === 'simple' || !recording.value.some(item => exercisesIn(item).length),
  )

  /**
   * Whether the items of the workout are available. Another screen may have loaded the workout without its items. If
   * the event was removed from the calendar, the values on this device are enough.
   */
  const isKnown = computed(() => !!workout.value?.exercises || !!localItems.value)

  /** The stored items without the results that the user has changed. */
  const unchangedItems = computed(() =>
    removeOwnResults(workout.value?.exercises ?? [], localItems.value ?? []),
  )
  /** The stored items with the values from before the user's changes. */
  const itemsBeforeChange = computed(() => {
    const before = itemsBeforeFirstChange(taskId.value)
    return before ? completeStart(unchangedItems.value, before) : unchangedItems.value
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
      changeRecording(own => recordValue(own, place, measure, value)),
    setStatus: (item: number, status: 'completed' | 'missed') =>
      changeRecording(own => recordStatus(own, item, status)),
    /** The items with their results, to save them. */
    results: computed(() => (isSimple.value ? completeAll(recording.value) : recording.value)),
    /**
     * The items as they were before the user's changes. The server compares them with `results` to find these changes.
     * For clients, the items do not contain the results that the client has changed, so the server always stores the
     * client's results.
     */
    itemsAtStart: computed(() => (isRole('client') ? unchangedItems.value : itemsBeforeChange.value)),
    /** Returns the items for which the user and other users have recorded different values. */
    findConflicts: () =>
      findConflicts(workout.value?.exercises ?? [], recording.value, itemsBeforeChange.value),
    settleConflicts: (conflicts: Recording, keepsMine: boolean) => {
      setItemsBeforeFirstChange(taskId.value, workout.value?.exercises ?? [])
      if (!keepsMine) setLocalRecording(taskId.value, removeConflicts(localItems.value ?? [], conflicts))
    },
  })
}
