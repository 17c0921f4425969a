import type { CalEvent } from '@/both/contract/calEvents'
import type { WorkoutItem } from '@/both/contract/workouts'
import { db } from '../../store/store'

const textsOf = (item: WorkoutItem) => {
  if (item.type === 'superset') return item.supersetExercises.map(({ supersetNotes }) => supersetNotes)
  if (item.type === 'block') return [item.titleBlock]
  return item.type === 'simple' ? [item.notes] : []
}

/**
 * Returns an event as other members of the group may read it: without the texts that the trainer has written only for
 * this client.
 */
export function withoutOwnNotes(event: CalEvent): CalEvent {
  const { workout, calEventCommunityOrigin } = event
  if (!workout) return event
  const sharedWorkout = db.CalEventsCommunity.findOne(calEventCommunityOrigin)?.workout
  const sharedTexts = new Set([
    sharedWorkout?.description,
    ...(sharedWorkout?.exercises ?? []).flatMap(textsOf),
  ])
  const keepShared = (text = '') => (sharedTexts.has(text) ? text : '')
  const withoutNotes = (item: WorkoutItem): readonly WorkoutItem[] => {
    if (item.type === 'block') return sharedTexts.has(item.titleBlock) ? [item] : []
    if (item.type === 'simple') return [{ ...item, notes: keepShared(item.notes) }]
    if (item.type === 'rest') return [item]
    const supersetExercises = item.supersetExercises.map(exercise => ({
      ...exercise,
      supersetNotes: keepShared(exercise.supersetNotes),
    }))
    return [{ ...item, supersetExercises }]
  }
  const description = keepShared(workout.description)
  return {
    ...event,
    workout: { ...workout, description, exercises: workout.exercises.flatMap(withoutNotes) },
  }
}
