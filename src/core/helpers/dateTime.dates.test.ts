import { beforeEach, describe, expect, it } from 'vitest'
import { setLanguage } from '@/i18n'
import * as helpers from './dateTime'
import { addDays, atNoon, dayAfter, dayOf, dayToStore, isDay, storedDay, weekOf, type Day } from './days'

beforeEach(() => setLanguage('es'))

const TUESDAY = new Date(2024, 10, 5, 14, 30)

describe('formats', () => {
  it.each([
    ['formatTextMonthTextDayWithoutTime', TUESDAY, '05 nov 24'],
    ['formatDateFullString', TUESDAY, 'Martes 5 Noviembre 2024'],
    ['formatDateTime', TUESDAY, '05-11-2024 14:30'],
    ['formatDayDashed', '2024-03-05', '05-03-2024'],
    ['dateHelper', new Date(2024, 2, 5, 0, 34).getTime() / 1000, '05-03-2024'],
    ['dateHelper', null, ''],
    ['formatDayDashed', null, ''],
    ['formatDayDashed', undefined, ''],
    ['formatDateDashed', '', ''],
    ['formatTextMonthYear', 'nothing', ''],
    ['formatDateSlashed', undefined, ''],
    ['getDurationString', 90, '1h 30min'],
    ['getDurationString', '90.7', '1h 30min'],
    ['getDurationString', 0, '0h 0min'],
    ['getDurationString', 'long', ''],
  ] as const)('%s of %s', (name, value, expected) => {
    expect((helpers[name] as (value: unknown) => unknown)(value)).toBe(expected)
  })

  it('follow the language of the texts, Spanish for any but English', () => {
    setLanguage('en')
    expect(helpers.formatFullDateMonthShortLower(new Date(2024, 2, 1))).toBe('friday, 1 mar 2024')
    setLanguage('fr')
    expect(helpers.formatTextMonthTimeZone(new Date(2024, 7, 1))).toBe('01 Agosto')
  })
})

describe('days', () => {
  it('pass one by one through a whole year, whatever the clocks do', () => {
    let day = '2027-01-01' as Day
    const seen = new Set<string>()
    for (let count = 0; count < 365; count++) {
      seen.add(day)
      expect(dayOf(atNoon(day))).toBe(day)
      day = dayAfter(day)
    }
    expect(day).toBe('2028-01-01')
    expect(seen.size).toBe(365)
  })

  it('start their week on Monday', () => {
    expect(weekOf('2027-09-05' as Day)).toEqual(
      [30, 31].map(d => `2027-08-${d}`).concat([1, 2, 3, 4, 5].map(d => `2027-09-0${d}`)),
    )
  })

  it('are the same in every zone when they are stored, at midnight or at noon in Greenwich', () => {
    const day = '1990-06-15' as Day
    expect([dayToStore(day), new Date('1990-06-15T12:00Z')].map(storedDay)).toEqual([day, day])
    expect([undefined, null, new Date(NaN)].map(storedDay)).toEqual([undefined, undefined, undefined])
  })

  it('know which texts are days', () => {
    expect(['2024-02-29', '2023-02-29', '2024-13-01', '05/11/2024'].map(isDay)).toEqual([
      true,
      false,
      false,
      false,
    ])
  })

  it('keep the local time of day when days are added', () => {
    const start = new Date(2027, 2, 27, 9, 15)
    expect(addDays(start, 2)).toEqual(new Date(2027, 2, 29, 9, 15))
    expect(addDays(start, -1)).toEqual(new Date(2027, 2, 26, 9, 15))
    expect(start).toEqual(new Date(2027, 2, 27, 9, 15))
  })
})
