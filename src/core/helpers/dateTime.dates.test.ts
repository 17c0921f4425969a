import { beforeEach, describe, expect, it } from 'vitest'
import { datesIn } from '@/both/dateForms'
import { setLanguage } from '@/i18n'
import * as helpers from './dateTime'
import {
  addDays,
  atNoon,
  dayAfter,
  dayOf,
  dayToStore,
  fromSeconds,
  isDay,
  storedDay,
  weekOf,
  type Day,
} from './days'

beforeEach(() => setLanguage('es'))

const TUESDAY = new Date(2024, 10, 5, 9, 5)
const FIRST = '2024-03-01' as Day

describe('dates', () => {
  it.each([
    ['formatShortDay', TUESDAY, '05/11/2024', '05/11/2024'],
    ['formatShortDay', FIRST, '01/03/2024', '01/03/2024'],
    ['formatShortMoment', TUESDAY, '05/11/2024 09:05', '05/11/2024 09:05'],
    ['formatShortMoment', fromSeconds(TUESDAY.getTime() / 1000), '05/11/2024 09:05', '05/11/2024 09:05'],
    ['formatLongDay', TUESDAY, 'Martes, 5 nov 2024', 'Tuesday, 5 Nov 2024'],
    ['formatLongDay', FIRST, 'Viernes, 1 mar 2024', 'Friday, 1 Mar 2024'],
    ['formatLongMoment', TUESDAY, 'Martes, 5 nov 2024, 09:05', 'Tuesday, 5 Nov 2024, 09:05'],
    ['formatMonth', FIRST, 'Marzo 2024', 'March 2024'],
    ['formatShortMonth', FIRST, 'Mar 2024', 'Mar 2024'],
  ] as const)('%s writes %s as "%s" and "%s"', (name, value, spanish, english) => {
    const write = helpers[name] as (value: unknown) => string
    expect(write(value)).toBe(spanish)
    setLanguage('en')
    expect(write(value)).toBe(english)
  })

  it('are empty if the date is missing or invalid', () => {
    const { formatShortDay, formatShortMoment, formatLongMoment } = helpers
    for (const unknown of [undefined, null, fromSeconds(0), new Date(NaN)])
      expect([formatShortDay, formatShortMoment, formatLongMoment].map(write => write(unknown))).toEqual([
        '',
        '',
        '',
      ])
  })

  it('begin with a small letter inside a Spanish sentence', () => {
    const day = () => helpers.formatDayInText(FIRST)
    expect(day()).toBe('viernes, 1 mar 2024')
    setLanguage('en')
    expect(day()).toBe('Friday, 1 Mar 2024')
  })

  it('are written as a period, or as one day if both are the same', () => {
    expect(helpers.formatPeriod('2026-12-24' as Day, '2027-01-23' as Day)).toBe('24/12/2026 – 23/01/2027')
    expect(helpers.formatPeriod(TUESDAY, TUESDAY)).toBe('05/11/2024')
  })

  it.each([
    ['Europe/Madrid', '2026-12-31T23:30Z', '01/01/2027 00:30'],
    ['America/Bogota', '2026-12-31T23:30Z', '31/12/2026 18:30'],
  ])('are written in the time zone %s', (zone, moment, text) => {
    const dates = datesIn('es', zone)
    expect(dates.shortMoment(new Date(moment))).toBe(text)
    expect(dates.shortDay('2026-12-31')).toBe('31/12/2026')
  })
})

it.each([
  [90, '1h 30min'],
  ['90.7', '1h 30min'],
  [0, '0h 0min'],
  ['long', ''],
])('writes a duration of %s minutes as "%s"', (minutes, text) => {
  expect(helpers.getDurationString(minutes)).toBe(text)
})

describe('days', () => {
  it('follow each other through a whole year, also when the clocks change', () => {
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

  it('belong to a week that starts on Monday', () => {
    expect(weekOf('2027-09-05' as Day)).toEqual(
      [30, 31].map(d => `2027-08-${d}`).concat([1, 2, 3, 4, 5].map(d => `2027-09-0${d}`)),
    )
  })

  it('are the same in every time zone if they are stored as midnight or noon UTC', () => {
    const day = '1990-06-15' as Day
    expect([dayToStore(day), new Date('1990-06-15T12:00Z')].map(storedDay)).toEqual([day, day])
    expect([undefined, null, new Date(NaN)].map(storedDay)).toEqual([undefined, undefined, undefined])
  })

  it('are recognized, and invalid days are not', () => {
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
