import { computed, reactive, watch } from 'vue'
import type { SupersetMember } from '@/both/contract/workouts'
import { keepNumbers } from '@/both/workoutResults'
import { CalEvents, CalEventsCommunity, CommunityGroups } from '@/collections'
import { call, subscribe } from '@/core/connection'
import { atNoon, today } from '@/core/helpers/days'
import { client, isRole } from '@/core/whoAmI'
import { keepRecording, keptRecording, markRun, startOfRun } from './keptRun'
import {
  completeAll,
  recordStatus,
  recordValue,
  type Measure,
  type Recording,
  type SeriesPlace,
} from './recording'

export type Run = ReturnType<typeof useRun>
export type Result = SupersetMember['result']

/**
 * A workout that is being trained: an event of the calendar, or what was posted in a group, which becomes an event
 * when it is started. All that is recorded is on the device at once, and screens draw it from there.
 */
export const useRun = (
  eventId: () => string | undefined,
  postId: () => string | undefined = () => undefined,
) => {
  const asked = (id: string | undefined): [string] | undefined => (id ? [id] : undefined)
  const events = subscribe('getCalWorkout', () => asked(eventId()))
  const posts = subscribe('calEventsCommunityById', () => asked(postId()))
  subscribe('exercisesClientByCalEventId', () => asked(eventId()))

  const event = computed(() => (eventId() ? CalEvents.findOne(eventId()) : undefined))
  const post = computed(() => (postId() ? CalEventsCommunity.findOne(postId()) : undefined))
  const group = computed(() => post.value && CommunityGroups.findOne(post.value.groupId))
  const workout = computed(() => event.value?.workout ?? post.value?.workout)
  const kept = computed(() => (eventId() ? keptRecording(eventId()!) : undefined))
  const recording = computed<Recording>(() => kept.value ?? workout.value?.exercises ?? [])

  // The trainer may change the plan while it is being trained.
  watch(
    () => event.value?.workout?.exercises,
    plan => plan && kept.value && keepRecording(eventId()!, keepNumbers(plan, kept.value)),
    { immediate: true },
  )

  const keep = (changed: Recording) => {
    keepRecording(eventId()!, changed)
    if (!event.value?.completed) markRun(eventId()!)
  }

  /** Gives the event's id, which a post of a group has only from now on. */
  const start = async () => {
    const id =
      eventId() ??
      (await call('addEventToClient', {
        clientId: client.value!._id,
        type: 'workout',
        title: workout.value!.name,
        date: atNoon(today()),
        calEventCommunityOrigin: postId(),
      }))
    markRun(id)
    return id
  }

  /** Trainers record without starting anything; who mends a result goes on at once. */
  const isRunning = computed(
    () => !isRole('client') || !!event.value?.completed || (!!eventId() && !!startOfRun(eventId()!)),
  )
  const isSimple = computed(() => workout.value?.mode === 'simple')

  return reactive({
    eventId: computed(eventId),
    event,
    post,
    workout,
    recording,
    isRunning,
    isSimple,
    /** The group that it was posted in. */
    groupName: computed(() => group.value?.name ?? event.value?.communityOriginName),
    /** Nothing is known of it yet. */
    isLoading: computed(() => !workout.value && !kept.value && !(eventId() ? events.ready : posts.ready)),
    error: computed(() => events.error ?? posts.error),
    start,
    setValue: (place: SeriesPlace, measure: Measure, value: string) =>
      keep(recordValue(recording.value, place, measure, value)),
    setStatus: (item: number, status: 'completed' | 'missed') =>
      keep(recordStatus(recording.value, item, status)),
    /** As it is to be stored. */
    results: computed(() => (isSimple.value ? completeAll(recording.value) : recording.value)),
  })
}
