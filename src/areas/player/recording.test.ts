import { describe, expect, it } from 'vitest'
import type { WorkoutItem } from '@/both/contract/workouts'
import { keepNumbers } from '@/both/workoutResults'
import { recordStatus, recordValue, timeBetween, type Recording, type SeriesPlace } from './recording'

const simple = (exerciseId: string, sets = 2): WorkoutItem => ({
  type: 'simple',
  exerciseId,
  name_provisional: exerciseId,
  sets,
  target: '10',
  rest: '60',
  notes: '',
})
const superset = (exerciseId: string): WorkoutItem => ({
  type: 'superset',
  exerciseId,
  rounds: 2,
  supersetExercises: ['squat_0', 'squat_1'].map(supersetExerciseId => ({
    supersetExerciseId,
    supersetName_provisional: 'Squat',
    supersetTarget: '10',
    supersetRest: '0',
  })),
})
const EMPTY = { reps: '', weight: '' }

describe('a recording', () => {
  const plan = [simple('squat'), superset('superset1'), superset('superset2'), simple('squat_1')]

  it('writes each number to its own series, also where one exercise stands everywhere', () => {
    const first = recordValue(plan, { item: 2, member: 1, set: 1 }, 'weight', '22.5')
    const both = recordValue(first, { item: 3, set: 0 }, 'reps', '8')
    expect(both.slice(0, 2)).toEqual(plan.slice(0, 2))
    expect(both[2]).toMatchObject({
      supersetExercises: [{}, { result: { sets: [EMPTY, { reps: '', weight: '22.5' }] } }],
    })
    expect(both[2]).not.toHaveProperty('supersetExercises.0.result')
    expect(both[3]).toMatchObject({ result: { sets: [{ reps: '8', weight: '' }, EMPTY] } })
    expect(both[0], 'what has not changed is not redrawn').toBe(plan[0])
  })

  it('counts an exercise as done once the repetitions of all series are written down', () => {
    const type = (recording: Recording, places: SeriesPlace[]) =>
      places.reduce((typed, place) => recordValue(typed, place, 'reps', '8'), recording)
    const statusAt = (recording: Recording, at: number) => (recording[at] as { status?: string }).status
    const half = type(plan, [{ item: 0, set: 1 }, ...[0, 1].map(set => ({ item: 1, member: 0, set }))])
    expect([0, 1].map(at => statusAt(half, at))).toEqual([undefined, undefined])
    const whole = type(half, [{ item: 0, set: 0 }, ...[0, 1].map(set => ({ item: 1, member: 1, set }))])
    expect([0, 1].map(at => statusAt(whole, at))).toEqual(['completed', 'completed'])
    const missed = type(recordStatus(half, 0, 'missed'), [{ item: 0, set: 0 }])
    expect(statusAt(missed, 0)).toBe('missed')
  })

  it('keeps all numbers when the trainer changes the plan meanwhile', () => {
    const typed = recordValue(plan, { item: 0, set: 0 }, 'reps', '12')
    const recorded = recordStatus(recordValue(typed, { item: 3, set: 1 }, 'reps', '7'), 3, 'completed')
    const inSuperset = recordValue(plan, { item: 1, member: 1, set: 0 }, 'reps', '5')
    const [shorter] = keepNumbers([{ ...plan[1]!, supersetExercises: [] } as WorkoutItem], inSuperset)
    expect(shorter).toMatchObject({ supersetExercises: [{ result: { sets: [{ reps: '5' }, EMPTY] } }] })
    const changed = [simple('bench'), { ...simple('squat_1', 4), target: '6' } as WorkoutItem]
    const joined = keepNumbers(changed, recorded)
    expect(joined.map(item => item.type === 'simple' && item.exerciseId)).toEqual([
      'bench',
      'squat_1',
      'squat',
    ])
    expect(joined[1]).toMatchObject({
      target: '6',
      status: 'completed',
      result: { sets: [EMPTY, { reps: '7' }] },
    })
    expect(joined[2]).toMatchObject({ result: { sets: [{ reps: '12' }, EMPTY] } })
  })
})

it('tells the time since the start in whole seconds', () => {
  const start = new Date('2026-03-01T10:00:00Z')
  expect(timeBetween(start, new Date(start.getTime() + 3_725_900))).toEqual({
    hours: '1',
    minutes: '2',
    seconds: '5',
  })
})
