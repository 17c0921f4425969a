import { describe, expect, it } from 'vitest'
import type { SimpleItem, Superset, WorkoutItem } from '@/both/contract/workouts'
import { idOfItem, withOwnIds } from '@/both/workoutItems'
import { applyResults, keepOwnResults, storeResults } from '@/both/workoutResults'
import { joinInSuperset, moveItem, removeItems, simplifyItems, splitSuperset } from './items'

const simple = (exerciseId: string, more: Partial<SimpleItem> = {}): SimpleItem => ({
  type: 'simple',
  exerciseId,
  name_provisional: exerciseId,
  sets: 4,
  target: '',
  rest: '0',
  notes: '',
  ...more,
})
const superset = (exerciseId: string, ...members: string[]): Superset => ({
  type: 'superset',
  exerciseId,
  rounds: 2,
  supersetExercises: members.map(id => ({
    supersetExerciseId: id,
    supersetName_provisional: id,
    supersetTarget: '8',
    supersetRest: '60',
    supersetNotes: `notes of ${id}`,
  })),
})
const rest: WorkoutItem = { type: 'rest', exerciseId: 'rest1', rest: '30' }
const block: WorkoutItem = { type: 'block', blockId: 'block1', titleBlock: 'Core' }

/** Returns the ids in order, with the exercises of supersets in brackets. */
const shape = (items: readonly WorkoutItem[]) =>
  items
    .map(item =>
      item.type === 'superset'
        ? `(${item.supersetExercises.map(member => member.supersetExerciseId).join(' ')})`
        : idOfItem(item),
    )
    .join(' ')

it('gives each item its own id if an older workout has several items with the same id', () => {
  const items = [simple('a'), simple('a'), rest, superset('s', 'b', 'b'), rest, simple('a_1')]
  const own = withOwnIds(items)
  expect(new Set(own.map(idOfItem)).size).toBe(items.length)
  expect(shape(own)).toMatch(/^a a_3 rest1 \(b b_1\) rest\d+ a_1$/)
  expect(shape(removeItems(own, ['a_3']))).toMatch(/^a rest1 \(b b_1\) rest\d+ a_1$/)
})

describe('supersets', () => {
  it('replace the selected items at the position of the first one, in the order of the list', () => {
    const items = [
      block,
      simple('a'),
      simple('b', { target: '10', rest: '90', notes: 'slow' }),
      rest,
      simple('c'),
      superset('s', 'd', 'e'),
      simple('f'),
    ]
    const joined = joinInSuperset(items, ['f', 's', 'rest1', 'b'])
    expect(shape(joined)).toBe('block1 a (b_3 d e f_0) c')
    expect((joined[2] as Superset).supersetExercises.slice(0, 2)).toMatchObject([
      { supersetTarget: '10', supersetRest: '90', supersetNotes: 'slow' },
      { supersetRest: '60', supersetNotes: 'notes of d' },
    ])
    expect(joinInSuperset([rest, block], ['rest1', 'block1'])).toEqual([rest, block])
  })

  it('keep the recorded results when exercises are joined, and again when they are split', () => {
    const result = { sets: [{ reps: '8', weight: '60' }] }
    const trained = { status: 'completed', result } as const
    const done = [simple('a', trained), simple('b', trained), simple('a_1', { status: 'pending' })]
    const plan = joinInSuperset(done, ['a', 'b'])
    const joined = storeResults(plan, done)
    expect(joined).toMatchObject([
      { status: 'completed', supersetExercises: [{ result }, { result }] },
      { exerciseId: 'a_1', status: 'pending' },
    ])
    const split = storeResults(splitSuperset(plan, idOfItem(plan[0]!)), joined)
    expect(split.map(item => item.type === 'simple' && item.result)).toEqual([result, result, undefined])
    const own = keepOwnResults(applyResults(plan, done), done)
    expect(own, 'joined by the trainer while the client is training').toMatchObject([joined[0]!, {}])
    expect(applyResults(plan, own)).toHaveLength(2)
  })

  it('are split into exercises with their own ids, even if the list already contains the same exercise', () => {
    const items = [simple('a'), superset('s', 'a_1_0', 'a_0'), block]
    const split = splitSuperset(items, 's')
    expect(shape(split)).toBe('a a_1 a_2 block1')
    expect(split[1]).toMatchObject({ sets: 3, target: '8', rest: '60', notes: 'notes of a_1_0' })
  })

  it('lose their deleted members, and stay in the list when they are empty', () => {
    expect(shape(removeItems([superset('s', 'a', 'b'), simple('a')], ['s/a']))).toBe('(b) a')
    expect(shape(removeItems([superset('s', 'a')], ['s/a']))).toBe('()')
  })
})

it('keeps only exercises and headings when a workout becomes simple', () => {
  const items = [superset('s', 'a', 'b'), rest, { ...rest, exerciseId: 'rest2' }, block, superset('t', 'b')]
  expect(shape(simplifyItems(items))).toBe('a b block1 b_1')
})

it.each([
  ['a', -1, 'a s b'],
  ['a', 1, 's a b'],
  ['b', -1, 'a b s'],
  ['b', 1, 'a s b'],
] as const)('moves item %s by %i', (id, by, expected) => {
  const moved = moveItem([simple('a'), superset('s'), simple('b')], id, by)
  expect(moved.map(idOfItem).join(' ')).toBe(expected)
})
