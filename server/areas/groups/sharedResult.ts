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
  const given = db.CalEventsCommunity.findOne(calEventCommunityOrigin)?.workout
  const known = new Set([given?.description, ...(given?.exercises ?? []).flatMap(textsOf)])
  const ofGroup = (text = '') => (known.has(text) ? text : '')
  const shown = (item: WorkoutItem): readonly WorkoutItem[] => {
    if (item.type === 'block') return known.has(item.titleBlock) ? [item] : []
    if (item.type === 'simple') return [{ ...item, notes: ofGroup(item.notes) }]
    if (item.type === 'rest') return [item]
    const supersetExercises = item.supersetExercises.map(member => ({
      ...member,
      supersetNotes: ofGroup(member.supersetNotes),
    }))
    return [{ ...item, supersetExercises }]
  }
  const description = ofGroup(workout.description)
  return { ...event, workout: { ...workout, description, exercises: workout.exercises.flatMap(shown) } }
}
