import { describe, expect, it } from 'vitest'
import { weekOfDate } from './week'

describe('the week strip', () => {
  it.each([
    [
      'a Sunday',
      new Date(2025, 0, 5, 9),
      ['20241130', '20241131', '202501', '202502', '202503', '202504', '202505'],
    ],
    [
      'a Monday',
      new Date(2024, 3, 8, 23),
      ['202438', '202439', '2024310', '2024311', '2024312', '2024313', '2024314'],
    ],
    // In Santiago de Chile this week holds a day without a midnight.
    [
      'a clock change',
      new Date(2027, 8, 3, 12),
      ['2027730', '2027731', '202781', '202782', '202783', '202784', '202785'],
    ],
  ])('starts on Monday for %s', (_, date, ids) => {
    expect(weekOfDate(date).map(day => day.id)).toEqual(ids)
  })
})
