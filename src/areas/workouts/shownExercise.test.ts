import { expect, it } from 'vitest'
import type { SimpleItem } from '@/both/contract/workouts'
import { deliver } from '@/collections/cache'
import { setLanguage } from '@/i18n'
import { exercisesIn } from './shownExercise'

it('shows the name from the library in the user’s language, or the stored name if the exercise is not loaded', () => {
  setLanguage('en')
  const name = { es: 'Sentadilla', en: 'Squat', default: 'Sentadilla' }
  deliver(1, 'Exercises', [{ _id: 'squat', name } as never], [])
  const nameOf = (exerciseId: string) =>
    exercisesIn({ type: 'simple', exerciseId, name_provisional: 'Sentadilla' } as SimpleItem)[0]!.name
  expect(['squat', 'squat_1', 'gone'].map(nameOf)).toEqual(['Squat', 'Squat', 'Sentadilla'])
})
