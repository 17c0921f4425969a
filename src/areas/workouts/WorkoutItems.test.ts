// @vitest-environment happy-dom
import { render, screen } from '@testing-library/vue'
import { expect, it } from 'vitest'
import type { SimpleItem } from '@/both/contract/workouts'
import WorkoutItems from './WorkoutItems.vue'

it('marks exercises that were removed from the library, but not where clients see what they have done', async () => {
  const row: SimpleItem = {
    type: 'simple',
    exerciseId: 'row',
    name_provisional: 'Row',
    sets: 2,
    target: '10',
    rest: '30',
    notes: '',
    status: 'completed',
    removed: true,
  }
  const { rerender } = render(WorkoutItems, { props: { workout: { exercises: [row] } } })
  expect(screen.getByRole('article').textContent).toMatch(/NOEXERCISE.*Row/)
  await rerender({ done: true, isRemoved: () => false })
  expect(screen.getByRole('article').textContent).toMatch(/Row.*COMPLETED.*x 10/)
})
