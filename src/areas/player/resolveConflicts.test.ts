// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { screen } from '@testing-library/vue'
import { expect, it, vi } from 'vitest'
import type { WorkoutItem } from '@/both/contract/workouts'
import { findConflicts } from '@/both/workoutResults'
import { useTexts } from '@/i18n/testing'
import { resolveConflicts } from './resolveConflicts'
import { recordStatus, recordValue } from './recording'
import type { Run } from './useRun'

const planned = { sets: 1, target: '10', rest: '60', notes: '', status: 'pending' } as const
const member = { supersetTarget: '10', supersetRest: '0', result: { sets: [{ reps: '', weight: '' }] } }
const start: WorkoutItem[] = [
  { ...planned, type: 'simple', exerciseId: 'squat', name_provisional: 'Sentadilla' },
  {
    type: 'superset',
    exerciseId: 'superset1',
    rounds: 1,
    status: 'pending',
    supersetExercises: [
      { ...member, supersetExerciseId: 'press', supersetName_provisional: 'Press' },
      { ...member, supersetExerciseId: 'row', supersetName_provisional: 'Remo' },
    ],
  },
]

it('asks only about values that the user and somebody else have recorded differently', async () => {
  useTexts('es')
  const note = (status: 'completed' | 'missed', reps: string) =>
    recordValue(recordStatus(start, 0, status), { item: 1, set: 0 }, 'reps', reps)
  const [exercises, recording] = [note('missed', '8'), note('completed', '9')]
  const conflicts = findConflicts(exercises, recording, start)
  const run = { workout: { exercises }, recording, findConflicts: () => conflicts, settleConflicts: vi.fn() }
  const isSettled = resolveConflicts(run as unknown as Run)
  const lines = [
    ...['Sentadilla', 'Ahora pone: No lo he hecho', 'Tú has puesto: Hecho'],
    ...['Press', 'Ahora pone: 8 reps', 'Tú has puesto: 9 reps'],
  ]
  expect((await screen.findByText(/Sentadilla/)).textContent).toBe(lines.join('\n'))
  await userEvent.click(screen.getByRole('button', { name: 'Dejar lo suyo' }))
  expect(await isSettled).toBe(true)
  expect(run.settleConflicts).toHaveBeenCalledWith(conflicts, false)
})
