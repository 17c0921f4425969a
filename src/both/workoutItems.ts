import type { SupersetMember, WorkoutItem } from './contract/workouts'

type Items = readonly WorkoutItem[]

/** The library exercise behind an item's id, which carries a suffix where the exercise stands more than once. */
export const exerciseOf = (itemId: string) => itemId.split('_')[0]!

export const idOfItem = (item: WorkoutItem) => (item.type === 'block' ? item.blockId : item.exerciseId)

/** The exercise's own id for its first place among the items, then one with the next free number. */
export const freeExerciseId = (exerciseId: string, items: Items) => {
  const taken = items.flatMap(item => (item.type === 'simple' ? item.exerciseId : []))
  let copies = taken.filter(id => exerciseOf(id) === exerciseId).length
  const idOf = () => (copies ? `${exerciseId}_${copies}` : exerciseId)
  while (taken.includes(idOf())) copies++
  return idOf()
}

const ITEM_NUMBERS = 100_000

/** The ids of supersets, rests and blocks: the kind with a number that no other one has. */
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

/** Older workouts hold several items with one id: the later ones get another, so that each can be told apart. */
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
