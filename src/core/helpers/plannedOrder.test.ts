import { expect, it } from 'vitest'
import { inPlannedOrder } from './plannedOrder'

it('sorts items for the same day in the order in which they were planned, and keeps programs together', () => {
  const noon = +new Date(2027, 0, 31, 12)
  const task = (_id: string, createdAt: number, idClientProgram?: string, place = 0) => ({
    _id,
    idClientProgram,
    day: '2027-01-31',
    date: new Date(noon + place),
    createdAt: new Date(createdAt),
  })
  const items = [
    { _id: 'session at 18:00', date: new Date(2027, 0, 31, 18), createdAt: new Date(0) },
    // A trainer in another time zone has planned this task.
    task('last', 4, undefined, -3_600_000),
    task('weigh', 3),
    task('stretch', 2, 'program', 2),
    // The trainer has changed this task of the program later, which replaces it.
    task('warm up', 9, 'program'),
    task('run', 2, 'program', 1),
    task('first', 1),
  ]
  expect(inPlannedOrder(items).map(({ _id }) => _id)).toEqual([
    ...['first', 'warm up', 'run', 'stretch', 'weigh', 'last'],
    'session at 18:00',
  ])
})
