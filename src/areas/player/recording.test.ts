import { describe, expect, it } from 'vitest'
import type { WorkoutItem } from '@/both/contract/workouts'
import { applyResults, keepOwnResults, storeResults } from '@/both/workoutResults'
import {
  completeAll,
  recordStatus,
  recordValue,
  timeBetween,
  type Recording,
  type SeriesPlace,
} from './recording'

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

describe('recorded results', () => {
  const plan = [simple('squat'), superset('superset1'), superset('superset2'), simple('squat_1')]
  const type = (own: Recording, reps: string, places: SeriesPlace[]) =>
    places.reduce((typed, place) => recordValue(typed, place, 'reps', reps), own)
  const nothing = keepOwnResults(plan, [])

  it('stores each number in the right series if the workout contains the same exercise several times', () => {
    const first = recordValue(nothing, { item: 2, member: 1, set: 1 }, 'weight', '22.5')
    const both = applyResults(plan, recordValue(first, { item: 3, set: 0 }, 'reps', '8'))
    expect(both.slice(0, 2)).toMatchObject(plan.slice(0, 2))
    expect(both[2]).toMatchObject({
      supersetExercises: [{}, { result: { sets: [{}, { reps: '', weight: '22.5' }] } }],
    })
    expect(both[2]).not.toHaveProperty('supersetExercises.0.result')
    expect(both[3]).toMatchObject({ result: { sets: [{ reps: '8', weight: '' }, {}] } })
  })

  it('marks an exercise as completed as long as the repetitions of all series are recorded', () => {
    const statusAt = (own: Recording, at: number, stored: Recording = plan) =>
      (applyResults(stored, own)[at] as { status?: string }).status
    const half = type(nothing, '8', [
      { item: 0, set: 1 },
      ...[0, 1].map(set => ({ item: 1, member: 0, set })),
    ])
    expect([0, 1].map(at => statusAt(half, at))).toEqual(['pending', 'pending'])
    const whole = type(half, '8', [{ item: 0, set: 0 }, ...[0, 1].map(set => ({ item: 1, member: 1, set }))])
    expect([0, 1].map(at => statusAt(whole, at))).toEqual(['completed', 'completed'])
    const first = type(nothing, '8', [{ item: 0, set: 0 }])
    expect(statusAt(first, 0, [simple('squat', 1)]), 'after the trainer has deleted a series').toBe(
      'completed',
    )
    const missed = type(recordStatus(half, 0, 'missed'), '8', [{ item: 0, set: 0 }])
    expect(statusAt(missed, 0)).toBe('missed')

    const deleted = [{ item: 0, set: 0 }]
    expect(statusAt(type(whole, '', deleted), 0), 'pending after deleting a value').toBe('pending')
    expect(
      statusAt(type(nothing, '', deleted), 0, applyResults(plan, whole)),
      'pending after deleting a stored value',
    ).toBe('pending')
    expect(
      statusAt(type(recordStatus(whole, 0, 'completed'), '', deleted), 0),
      'marked as completed by the user',
    ).toBe('completed')
    const atEnd = plan.map((_, at) => statusAt(completeAll(nothing), at))
    expect(atEnd, 'at the end of a simple workout').toEqual(plan.map(() => 'completed'))
  })

  it('keeps all recorded numbers when the trainer changes the plan', () => {
    const typed = type(nothing, '12', [{ item: 0, set: 0 }])
    const recorded = recordStatus(type(typed, '7', [{ item: 3, set: 1 }]), 3, 'completed')
    const inSuperset = type(nothing, '5', [{ item: 1, member: 1, set: 0 }])
    const [shorter] = applyResults([{ ...plan[1]!, supersetExercises: [] } as WorkoutItem], inSuperset)
    expect(shorter).toMatchObject({ supersetExercises: [{ result: { sets: [{ reps: '5' }, {}] } }] })
    const changed = [simple('bench'), { ...simple('squat_1', 4), target: '6' } as WorkoutItem]
    const joined = applyResults(changed, recorded)
    expect(joined.map(item => item.type === 'simple' && item.exerciseId)).toEqual([
      'bench',
      'squat_1',
      'squat',
    ])
    expect(joined[1]).toMatchObject({
      target: '6',
      status: 'completed',
      result: { sets: [{}, { reps: '7' }] },
    })
    expect(joined[2]).toMatchObject({ result: { sets: [{ reps: '12' }, {}] } })
    const marked = recordStatus(nothing, 0, 'completed')
    const done = applyResults([simple('bench')], marked)
    expect(done.slice(1), 'an exercise without numbers').toMatchObject([{ exerciseId: 'squat' }])
    expect(storeResults([simple('bench')], marked), 'a trainer edits the workout later').toHaveLength(1)
  })
})

it('returns the time since the start in whole seconds', () => {
  const start = new Date('2026-03-01T10:00:00Z')
  expect(timeBetween(start, new Date(start.getTime() + 3_725_900))).toEqual({
    hours: '1',
    minutes: '2',
    seconds: '5',
  })
})
