import { computed, reactive, watch } from 'vue'
import type { SupersetMember } from '@/both/contract/workouts'
import { keepNumbers } from '@/both/workoutResults'
import { subscribe } from '@/core/connection'
import { isRole } from '@/core/whoAmI'
import { keepRecording, keptRecording, markRun, startOfRun } from './keptRun'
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

/** A workout that is being trained. All that is recorded is on the device at once, and screens draw it from there. */
export const useRun = (eventId: () => string | undefined, postId?: () => string | undefined) => {
  const { takeOver, isReady, ...task } = useTask(eventId, postId)
  subscribe('exercisesClientByCalEventId', () => (eventId() ? [eventId()] : undefined))

  const { event, post, taskId } = task
  const workout = computed(() => event.value?.workout ?? post.value?.workout)
  const kept = computed(() => (taskId.value ? keptRecording(taskId.value) : undefined))
  const recording = computed<Recording>(() => kept.value ?? workout.value?.exercises ?? [])

  // The trainer may change the plan while it is being trained.
  watch(
    () => event.value?.workout?.exercises,
    plan => plan && kept.value && keepRecording(taskId.value, keepNumbers(plan, kept.value)),
    { immediate: true },
  )

  const keep = (changed: Recording) => {
    keepRecording(taskId.value, changed)
    if (!event.value?.completed) markRun(taskId.value)
  }

  const start = async () => {
    const id = await takeOver()
    markRun(id ?? taskId.value)
    return id
  }

  /** Trainers record without starting anything; who mends a result goes on at once. */
  const isRunning = computed(
    () => !isRole('client') || !!event.value?.completed || (!!taskId.value && !!startOfRun(taskId.value)),
  )
  const isSimple = computed(() => workout.value?.mode === 'simple')

  return reactive({
    ...task,
    workout,
    recording,
    isRunning,
    isSimple,
    /** Nothing is known of it yet. */
    isLoading: computed(() => !workout.value && !kept.value && !isReady.value),
    start,
    setValue: (place: SeriesPlace, measure: Measure, value: string) =>
      keep(recordValue(recording.value, place, measure, value)),
    setStatus: (item: number, status: 'completed' | 'missed') =>
      keep(recordStatus(recording.value, item, status)),
    /** As it is to be stored. */
    results: computed(() => (isSimple.value ? completeAll(recording.value) : recording.value)),
  })
}
