/**
 * The changes that the workout editor can make to the items of a workout. Each function returns a new list.
 *
 * An item is identified by its id. An exercise in a superset is identified by a key that consists of the id of the
 * superset and its own id (`keyOfMember`).
 */
import type { SimpleItem, Superset, SupersetMember, WorkoutItem } from '@/both/contract/workouts'
import { exerciseOf, freeExerciseId, freeItemId, idOfItem, withOwnIds } from '@/both/workoutItems'

type Items = readonly WorkoutItem[]

export const keyOfMember = (superset: Superset, member: SupersetMember) =>
  `${superset.exerciseId}/${member.supersetExerciseId}`

export const newRest = (items: Items): WorkoutItem => ({
  type: 'rest',
  exerciseId: freeItemId('rest', items),
  rest: '30',
  status: 'pending',
})
export const newBlock = (items: Items): WorkoutItem => ({
  type: 'block',
  blockId: freeItemId('block', items),
  titleBlock: '',
})

export const moveItem = (items: Items, key: string, by: 1 | -1): WorkoutItem[] => {
  const from = items.findIndex(item => idOfItem(item) === key)
  if (from >= 0) return moveEntry(items, from, by)
  return items.map(item => {
    if (item.type !== 'superset') return item
    const { supersetExercises: members } = item
    const at = members.findIndex(member => keyOfMember(item, member) === key)
    return at < 0 ? item : { ...item, supersetExercises: moveEntry(members, at, by) }
  })
}
const moveEntry = <Item>(list: readonly Item[], from: number, by: 1 | -1): Item[] => {
  const to = from + by
  return to < 0 || to >= list.length ? [...list] : list.toSpliced(from, 1).toSpliced(to, 0, list[from]!)
}

/** Removes items by their ids, and exercises of supersets by their keys. A superset without exercises is kept. */
export const removeItems = (items: Items, keys: readonly string[]): WorkoutItem[] =>
  items
    .filter(item => !keys.includes(idOfItem(item)))
    .map(item => {
      if (item.type !== 'superset') return item
      const left = item.supersetExercises.filter(member => !keys.includes(keyOfMember(item, member)))
      return left.length === item.supersetExercises.length ? item : { ...item, supersetExercises: left }
    })

const toMember = (item: SimpleItem, number: number): SupersetMember => ({
  supersetExerciseId: `${item.exerciseId}_${number}`,
  supersetName_provisional: item.name_provisional,
  supersetUrl_provisional: item.url_provisional,
  supersetImages_provisional: item.images_provisional,
  supersetTarget: item.target,
  supersetRest: item.rest,
  supersetNotes: item.notes,
  ...(item.removed && { removed: true }),
})

const membersFrom = (item: WorkoutItem, number: number) => {
  if (item.type === 'superset') return item.supersetExercises
  return item.type === 'simple' ? [toMember(item, number)] : []
}

/**
 * Replaces several items by one superset, at the position of the first item. The exercises keep their order, also the
 * exercises of selected supersets. Selected rests and headings are removed.
 */
export const joinInSuperset = (items: Items, ids: readonly string[]): WorkoutItem[] => {
  const chosen = items.filter(item => ids.includes(idOfItem(item)))
  const members = chosen.flatMap((item, at) => membersFrom(item, chosen.length - 1 - at))
  if (!members.length) return [...items]
  const superset: Superset = {
    type: 'superset',
    exerciseId: freeItemId('superset', items),
    rounds: 3,
    supersetExercises: members,
    status: 'pending',
  }
  return withOwnIds(
    items.flatMap(item => {
      if (item === chosen[0]) return superset
      return chosen.includes(item) ? [] : item
    }),
  )
}

const toItem = (member: SupersetMember, items: Items): SimpleItem => ({
  type: 'simple',
  exerciseId: freeExerciseId(exerciseOf(member.supersetExerciseId), items),
  name_provisional: member.supersetName_provisional,
  url_provisional: member.supersetUrl_provisional,
  images_provisional: member.supersetImages_provisional,
  sets: 3,
  target: member.supersetTarget,
  rest: member.supersetRest,
  notes: member.supersetNotes ?? '',
  status: 'pending',
  ...(member.removed && { removed: true }),
})

/** Replaces a superset by its exercises, with three series each. */
export const splitSuperset = (items: Items, id: string): WorkoutItem[] => {
  const at = items.findIndex(item => idOfItem(item) === id)
  const superset = items[at]
  if (superset?.type !== 'superset') return [...items]
  const others = items.toSpliced(at, 1)
  const split: SimpleItem[] = []
  for (const member of superset.supersetExercises) split.push(toItem(member, [...others, ...split]))
  return others.toSpliced(at, 0, ...split)
}

/** Removes rests and splits supersets, because a simple workout contains only exercises and headings. */
export const simplifyItems = (items: Items) =>
  items
    .filter(({ type }) => type === 'superset')
    .reduce((left, superset) => splitSuperset(left, idOfItem(superset)), [...items])
    .filter(({ type }) => type !== 'rest')
