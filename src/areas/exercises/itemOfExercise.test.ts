import { expect, it } from 'vitest'
import type { Exercise } from '@/both/contract/exercises'
import type { SimpleItem } from '@/both/contract/workouts'
import { itemOfExercise } from './itemOfExercise'

it('gives each copy of an exercise a unique id, also after a copy was removed', () => {
  const squat: Exercise = { _id: 'squat', name: 'Squat' }
  const items: SimpleItem[] = []
  const add = () => items.push(itemOfExercise(squat, items))
  add()
  add()
  add()
  expect(items.map(({ exerciseId }) => exerciseId)).toEqual(['squat', 'squat_1', 'squat_2'])
  items.splice(1, 1)
  add()
  expect(items.map(({ exerciseId }) => exerciseId)).toEqual(['squat', 'squat_2', 'squat_3'])
})
