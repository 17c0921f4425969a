import type { SupersetMember, WorkoutItem } from './contract/workouts'

type Items = readonly WorkoutItem[]

/** Returns the id of the library exercise. Item ids have a suffix if a workout contains the exercise more than once. */
export const exerciseOf = (itemId: string) => itemId.split('_')[0]!

export const idOfItem = (item: WorkoutItem) => (item.type === 'block' ? item.blockId : item.exerciseId)

/**
 * Returns an unused id for a new item with this exercise: the id of the exercise, with a number if it is already taken.
 */
export const freeExerciseId = (exerciseId: string, items: Items) => {
  const taken = items.flatMap(item => (item.type === 'simple' ? item.exerciseId : []))
  let copies = taken.filter(id => exerciseOf(id) === exerciseId).length
  const idOf = () => (copies ? `${exerciseId}_${copies}` : exerciseId)
  while (taken.includes(idOf())) copies++
  return idOf()
}

const ITEM_NUMBERS = 100_000

/** Returns an unused id for a superset, rest or block: its type with a number. */
export const freeItemId = (
  kind: Exclude<WorkoutItem['type'], 'simple'>,
  items: Items,
  first = Math.floor(Math.random() * ITEM_NUMBERS),
) => {
  const taken = items.map(idOfItem)
  let number = first
  while (taken.includes(`${kind}${number}`)) number = (number + 1) % ITEM_NUMBERS
  return `${kind}${number}`
}

const withOwnMemberIds = (members: readonly SupersetMember[]) => {
  const taken = new Set<string>()
  return members.map(member => {
    let id = member.supersetExerciseId
    for (let copies = 1; taken.has(id); copies++) id = `${exerciseOf(id)}_${copies}`
    taken.add(id)
    return id === member.supersetExerciseId ? member : { ...member, supersetExerciseId: id }
  })
}

/** Gives a new id to each item that has the same id as a previous item. Old workouts contain such items. */
export const withOwnIds = (items: Items): WorkoutItem[] =>
  items.reduce<WorkoutItem[]>((before, item) => {
    const isTaken = before.some(other => idOfItem(other) === idOfItem(item))
    return [
      ...before,
      withMembers(isTaken ? withNewId(item, [...before, ...items.slice(before.length)]) : item),
    ]
  }, [])

const withMembers = (item: WorkoutItem) =>
  item.type === 'superset' ? { ...item, supersetExercises: withOwnMemberIds(item.supersetExercises) } : item

const withNewId = (item: WorkoutItem, items: Items): WorkoutItem => {
  if (item.type === 'simple')
    return { ...item, exerciseId: freeExerciseId(exerciseOf(item.exerciseId), items) }
  const id = freeItemId(item.type, items, 0)
  return item.type === 'block' ? { ...item, blockId: id } : { ...item, exerciseId: id }
}
