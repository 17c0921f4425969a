import { expect, it } from 'vitest'
import type { WorkoutItem } from '@/both/contract/workouts'
import { mergeEdit } from '@/both/edits'
import { exerciseOf, freeExerciseId, idOfItem, withOwnIds } from '@/both/workoutItems'
import { joinInSuperset, moveItem, removeItems, splitSuperset } from './items'

type Items = readonly WorkoutItem[]
const NAMES = ['squat', 'press', 'lunge', 'plank', 'row']

/** Returns a random number generator that repeats the same numbers for the same seed. */
const drawer = (seed: number) => (below: number) => {
  seed = (Math.imul(seed, 1103515245) + 12345) >>> 0
  return (seed >>> 8) % below
}
type Draw = ReturnType<typeof drawer>

const add = (items: Items, name: string): Items => {
  const exerciseId = freeExerciseId(name, items)
  const planned = { sets: 3, target: '10', rest: '60', notes: '' }
  return [...items, { type: 'simple', exerciseId, name_provisional: name, ...planned }]
}
const load = (items: Items, id: string, target: string): Items =>
  items.map(item => {
    if (idOfItem(item) !== id) return item
    if (item.type === 'simple') return { ...item, sets: Number(target) % 2 ? item.sets : 5, target }
    if (item.type !== 'superset') return item
    const supersetExercises = item.supersetExercises.map(each => ({ ...each, supersetTarget: target }))
    return { ...item, supersetExercises }
  })

const editOnce = (items: Items, draw: Draw): Items => {
  const one = () => (items.length ? idOfItem(items[draw(items.length)]!) : '')
  const edits = [
    () => joinInSuperset(items, [one(), one(), one()]),
    () => splitSuperset(items, one()),
    () => load(items, one(), String(11 + draw(9))),
    () => moveItem(items, one(), draw(2) ? 1 : -1),
    () => removeItems(items, [one()]),
    () => add(items, NAMES[draw(NAMES.length)]!),
  ]
  return edits[draw(edits.length)]!()
}
const edit = (items: Items, draw: Draw) =>
  Array.from({ length: 1 + draw(4) }).reduce<Items>(edited => editOnce(edited, draw), items)

const exercisesIn = (items: Items) =>
  items.flatMap(item => {
    if (item.type === 'superset')
      return item.supersetExercises.map(each => exerciseOf(each.supersetExerciseId))
    return item.type === 'simple' ? exerciseOf(item.exerciseId) : []
  })

it('neither loses nor duplicates exercises when the edits of two users are merged', () => {
  for (let seed = 1; seed <= 1000; seed++) {
    const draw = drawer(seed)
    const start = edit(NAMES.slice(0, 4).reduce(add, []), draw)
    const [theirs, mine] = [edit(start, draw), edit(start, draw)]
    const { exercises } = mergeEdit(
      { exercises: theirs },
      { exercises: start },
      { exercises: mine },
      clash => (draw(2) ? clash.theirs : clash.mine),
    )
    const count = (items: Items, name: string) => exercisesIn(items).filter(each => each === name).length
    // If the list contained an exercise twice, each of the two users may have removed a different copy. The number
    // after merging is then not predictable, so these exercises are not checked.
    for (const name of NAMES.filter(each => count(start, each) < 2)) {
      const [found, ...wanted] = [exercises, theirs, mine].map(items => count(items, name))
      const what = `${name} in ${JSON.stringify({ seed, start, theirs, mine, exercises })}`
      expect(found, what).toBeLessThanOrEqual(Math.max(...wanted))
      expect(found, what).toBeGreaterThanOrEqual(Math.min(...wanted))
    }
    expect(withOwnIds(exercises)).toEqual(exercises)
  }
})
