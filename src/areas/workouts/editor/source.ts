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

const idIn = (place?: WorkoutPlace) => (place && 'workoutId' in place ? place.workoutId : undefined)

/** Loads the stored workout for the editor. */
export const useSource = (place: () => WorkoutPlace | undefined) => {
  const eventId = () => {
    const wanted = place()
    return wanted?.kind === 'event' ? wanted.eventId : undefined
  }
  /** True if a newer version may be in the approval queue. Collaborators continue with that version. */
  const mayWait = () => {
    const kind = place()?.kind
    return kind === 'approval' || (kind === 'library' && needsApproval.value)
  }
  /** The names in the library, to check whether a new name is taken. */
  const names = subscribe('workoutNames')
  const stored = subscribe('workoutById', () => (idIn(place()) ? [idIn(place())!] : undefined))
  const waiting = subscribe('allItemsToValidate', () => (mayWait() ? [] : undefined))
  const events = subscribe('getCalWorkout', () => (eventId() ? [eventId()] : undefined))

  const event = useOpenedDocument(eventId, id => CalEvents.findOne(id))
  const item = useOpenedDocument(
    () => idIn(place()),
    id => {
      const waits = mayWait() ? (ItemsToValidate.findOne(id) as Workout | undefined) : undefined
      // An approved workout has moved to the library. Its author continues with it there; for the owner it is gone.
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
    ...(idIn(place()) ? [stored] : []),
    ...(mayWait() ? [waiting] : []),
    ...(eventId() ? [events] : []),
  ]
  return {
    source,
    ready: computed(() => needed().every(({ ready }) => ready)),
    error: computed(() => needed().find(({ error }) => error)?.error),
    isGone: computed(() => !!(idIn(place()) || eventId()) && !source.value.workout),
    waits: computed(() => !!idIn(place()) && mayWait() && !!ItemsToValidate.findOne(idIn(place())!)),
  }
}
