import type { CalEvent } from '@/both/contract/calEvents'
import type { WorkoutItem } from '@/both/contract/workouts'
import { db } from '../../store/store'
import { contentOf } from './posts'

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
  const post = db.CalEventsCommunity.findOne(calEventCommunityOrigin)
  const title = post ? contentOf(post).title : ''
  if (!workout) return { ...event, title }
  const sharedWorkout = post?.workout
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
    title,
    workout: { ...workout, name: title, description, exercises: workout.exercises.flatMap(withoutNotes) },
  }
}
