import { computed, reactive } from 'vue'
import { exercisesIn } from '@/areas/workouts'
import type { SupersetMember } from '@/both/contract/workouts'
import { isSame } from '@/both/sameness'
import { begunOver, begunWith, notedTwice, noteOver, ownNotes, withoutNotes } from '@/both/workoutResults'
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

/** A workout that is being trained. All that somebody notes is on the device at once, and shown over what is stored. */
export const useRun = (eventId: () => string | undefined, postId?: () => string | undefined) => {
  const { takeOver, ...task } = useTask(eventId, postId)
  subscribe('exercisesClientByCalEventId', () => (eventId() ? [eventId()] : undefined))

  const { event, post, taskId } = task
  const workout = computed(() => event.value?.workout ?? post.value?.workout)
  const kept = computed(() => (taskId.value ? keptRecording(taskId.value) : undefined))
  /** Also what others note meanwhile, and the plan as its trainer changes it. What stays the same is not redrawn. */
  const recording = computed<Recording>(before => {
    const stored = workout.value?.exercises
    const items = stored && kept.value ? noteOver(stored, kept.value) : (stored ?? kept.value ?? [])
    return items.map((item, at) => (isSame(item, before?.[at]) ? before![at]! : item))
  })

  const keep = (change: (own: Recording) => Recording) => {
    if (!kept.value) keepBeginning(taskId.value, workout.value?.exercises ?? [])
    keepRecording(taskId.value, change(ownNotes(recording.value, kept.value ?? [])))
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
  /** Asks for nothing but how it went: a simple workout, and one that is told by its name and description alone. */
  const isSimple = computed(
    () => workout.value?.mode === 'simple' || !recording.value.some(item => exercisesIn(item).length),
  )

  /** Lists bring it without its items. Once it was taken off the calendar, the numbers are left that are kept here. */
  const isKnown = computed(() => !!workout.value?.exercises || !!kept.value)

  const begun = computed(() => begunWith(workout.value?.exercises ?? [], kept.value ?? []))
  /** With what stood where something was noted since. */
  const seen = computed(() => {
    const before = beginningOf(taskId.value)
    return before ? begunOver(begun.value, before) : begun.value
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
    /** As it is to be stored. */
    results: computed(() => (isSimple.value ? completeAll(recording.value) : recording.value)),
    /** What its results began with. A client's are stored whatever others have noted there. */
    begun: computed(() => (isRole('client') ? begun.value : seen.value)),
    /** Of what was noted here, all that others have noted otherwise since. */
    twice: () => notedTwice(workout.value?.exercises ?? [], recording.value, seen.value),
    settleTwice: (twice: Recording, isMine: boolean) => {
      keepBeginning(taskId.value, workout.value?.exercises ?? [])
      if (!isMine) keepRecording(taskId.value, withoutNotes(kept.value ?? [], twice))
    },
  })
}
