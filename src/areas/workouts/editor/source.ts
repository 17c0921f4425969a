import { computed } from 'vue'
import type { CalEvent } from '@/both/contract/calEvents'
import type { Workout, WorkoutCopy } from '@/both/contract/workouts'
import { CalEvents, ItemsToValidate, Workouts } from '@/collections'
import { subscribe, type Subscription } from '@/core/connection'
import { needsApproval } from '@/core/whoAmI'
import { useOpenedDocument } from '@/kit/forms'
import type { WorkoutPlace } from '../openers'

export interface Source {
  workout?: WorkoutCopy
  /** The event that contains the workout. */
  event?: CalEvent
}

const workoutIdOf = (place?: WorkoutPlace) => (place && 'workoutId' in place ? place.workoutId : undefined)

/** Loads the workout for the editor. `place` says where the workout is stored. */
export const useSource = (place: () => WorkoutPlace | undefined) => {
  const eventId = () => {
    const wanted = place()
    return wanted?.kind === 'event' ? wanted.eventId : undefined
  }
  /** Returns whether to look for the workout in the approval queue, which may have a newer version than the library. */
  const mayBeInQueue = () => {
    const kind = place()?.kind
    return kind === 'approval' || (kind === 'library' && needsApproval.value)
  }
  /** The names of all workouts in the library, so that `isNameTaken` can check a new name. */
  const names = subscribe('workoutNames')
  const stored = subscribe('workoutById', () => (workoutIdOf(place()) ? [workoutIdOf(place())!] : undefined))
  const waiting = subscribe('allItemsToValidate', () => (mayBeInQueue() ? [] : undefined))
  const events = subscribe('getCalWorkout', () => (eventId() ? [eventId()] : undefined))

  const event = useOpenedDocument(eventId, id => CalEvents.findOne(id))
  const item = useOpenedDocument(
    () => workoutIdOf(place()),
    id => {
      const waits = mayBeInQueue() ? (ItemsToValidate.findOne(id) as Workout | undefined) : undefined
      // After the approval, the workout is loaded from the library, so that the author can continue to edit it. This is
      // not needed for the owner of the team, who has opened the workout only to approve it.
      const mayShow = place()?.kind !== 'approval' || needsApproval.value
      return waits ?? (mayShow ? Workouts.findOne(id) : undefined)
    },
  )
  const source = computed((): Source => {
    const wanted = place()
    if (wanted?.kind === 'program') return { workout: wanted.workout }
    return event.value ? { event: event.value, workout: event.value.workout } : { workout: item.value }
  })
  const needed = (): Subscription[] => [
    names,
    ...(workoutIdOf(place()) ? [stored] : []),
    ...(mayBeInQueue() ? [waiting] : []),
    ...(eventId() ? [events] : []),
  ]
  return {
    source,
    ready: computed(() => needed().every(({ ready }) => ready)),
    error: computed(() => needed().find(({ error }) => error)?.error),
    isGone: computed(() => !!(workoutIdOf(place()) || eventId()) && !source.value.workout),
    waits: computed(
      () => !!workoutIdOf(place()) && mayBeInQueue() && !!ItemsToValidate.findOne(workoutIdOf(place())!),
    ),
  }
}
