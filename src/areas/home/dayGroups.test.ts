import { describe, expect, it } from 'vitest'
import { groupByDay } from './dayGroups'

const at = (day: number, hour = 12, name = '') => ({ _id: name, date: new Date(2027, 2, day, hour), name })
const shown = (pages: Parameters<typeof groupByDay<ReturnType<typeof at>>>[0], direction: 1 | -1 = 1) =>
  groupByDay(pages, direction).map(({ day, items }) => [day, ...items.map(({ name }) => name)])

describe('groupByDay', () => {
  it('sorts the items of a day by time, and items at the same time by kind', () => {
    const events = [at(3, 9, 'session'), at(3, 12, 'workout'), at(5, 12, 'run')]
    const meals = [at(3, 12, 'meals'), at(4, 12, 'meals')]
    expect(
      shown([
        { items: events, isFull: false },
        { items: meals, isFull: false },
      ]),
    ).toEqual([
      ['2027-03-03', 'session', 'workout', 'meals'],
      ['2027-03-04', 'meals'],
      ['2027-03-05', 'run'],
    ])
  })

  it('leaves out days that may continue on the next page', () => {
    const full = { items: [at(3, 9, 'a'), at(4, 9, 'b')], isFull: true }
    const rest = { items: [at(3, 12, 'x'), at(4, 12, 'y'), at(9, 12, 'z')], isFull: false }
    expect(shown([full, rest])).toEqual([['2027-03-03', 'a', 'x']])
    expect(shown([{ items: [at(9, 18, 'z'), at(9, 9, 'y'), at(4, 9, 'b')], isFull: true }], -1)).toEqual([
      ['2027-03-09', 'z', 'y'],
    ])
  })
})
