import { computed } from 'vue'
import type { CalEvent } from '@/both/contract/calEvents'
import type { Workout, WorkoutCopy } from '@/both/contract/workouts'
import { CalEvents, ItemsToValidate, Workouts } from '@/collections'
import { subscribe, type Subscription } from '@/core/connection'
import { needsApproval } from '@/core/whoAmI'
import { useOpened } from '@/kit/forms'
import type { WorkoutPlace } from '../openers'

export interface Source {
  workout?: WorkoutCopy
  /** That the workout belongs to. */
  event?: CalEvent
}

const idIn = (place?: WorkoutPlace) => (place && 'workoutId' in place ? place.workoutId : undefined)

/** The workout as it is stored where the editor was opened for it. */
export const useSource = (place: () => WorkoutPlace | undefined) => {
  const eventId = () => {
    const wanted = place()
    return wanted?.kind === 'event' ? wanted.eventId : undefined
  }
  /** Who has changed one goes on from the version that waits for approval. */
  const mayWait = () => {
    const kind = place()?.kind
    return kind === 'approval' || (kind === 'library' && needsApproval.value)
  }
  /** By which a new name is known to be free. */
  const names = subscribe('workoutNames')
  const stored = subscribe('workoutById', () => (idIn(place()) ? [idIn(place())!] : undefined))
  const waiting = subscribe('allItemsToValidate', () => (mayWait() ? [] : undefined))
  const events = subscribe('getCalWorkout', () => (eventId() ? [eventId()] : undefined))

  const event = useOpened(eventId, id => CalEvents.findOne(id))
  const item = useOpened(
    () => idIn(place()),
    id => {
      const waits = mayWait() ? (ItemsToValidate.findOne(id) as Workout | undefined) : undefined
      // Its author goes on with what has been approved meanwhile.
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
