// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { setLanguage } from '@/i18n'
import {
  generateEventBackground,
  generateEventElement,
  generateEventElement_mobile,
  combineByKind,
  type CalendarItem,
} from './entries'
import { monthEntries, subscriptionEntries } from './planification/monthEntries'

const item = (type: CalendarItem['type'], more: Partial<CalendarItem> = {}): CalendarItem => ({
  _id: type,
  type,
  title: `A ${type}`,
  date: new Date(2027, 2, 3, 12),
  completed: false,
  ...more,
})
const resultGeneral = { comments: 'Heavy' }

it('shows events on their day, also completed ones, but no next program that has started', () => {
  const workout = { name: 'Legs', exercises: [], resultGeneral }
  expect(generateEventElement(item('workout', { completed: true, workout }))).toMatchObject({
    start: new Date(2027, 2, 3),
    allDay: true,
    order: 'a',
    item: { completed: true, report: true },
  })
  expect(generateEventElement(item('nextProgramStart', { completed: true }))).toBeUndefined()
  // Without a color, the calendar would not shade the day.
  const shade = { background: true, color: expect.any(String) as string }
  expect(generateEventBackground(item('nextProgramStart'))).toMatchObject(shade)
  expect(generateEventBackground(item('workout'))).toBeUndefined()
})

it('translates standard titles, and keeps titles that clients have typed', () => {
  setLanguage('en')
  const titles = (['cardio', 'registerActivity'] as const).map(
    type => generateEventElement(item(type, { title: 'Natación' }))!.title,
  )
  expect(titles).toEqual(['Swimming', 'Natación'])
})

it('adds the beginning of the text to the title of planned messages', () => {
  const titleOf = (msgText?: string) => generateEventElement(item('programMsg', { msgText }))!.title
  expect(titleOf('¿Cómo van\nlas agujetas?')).toBe('A programMsg: ¿Cómo van las agujetas?')
  expect(titleOf(`${'a'.repeat(60)}b`)).toBe(`A programMsg: ${'a'.repeat(60)}…`)
  expect(titleOf()).toBe('A programMsg')
})

it('shows only tasks on the phone of a client, and only videos with a title', () => {
  const titles = (['cardio', 'videoSession', 'programMsg', 'archiveClient'] as const).map(
    type => generateEventElement_mobile(item(type))?.title,
  )
  expect(titles).toEqual(['', 'A videoSession', undefined, undefined])
})

it('filters by kind or program, and combines the nutrition plans of a day', () => {
  const items = [
    item('workout'),
    item('bodyPhoto'),
    item('programMsg', { programOrigin: 'program' }),
    item('nutritionPlan', { title: 'Busy' }),
    item('nutritionPlan', { _id: 'second', title: 'Light' }),
  ]
  const shown = (...filters: Parameters<typeof monthEntries>[1]) =>
    monthEntries(items, filters).map(({ id }) => id)
  expect(shown()).toEqual(['workout', 'bodyPhoto', 'programMsg', 'nutritionPlan'])
  const plans = monthEntries(items, []).at(-1)!
  expect(plans.title).toMatch(/: Busy, Light$/)
  expect(plans.item.lines, 'the day has no room for more').toEqual(['Busy, Light'])
  expect(shown('programscheck', 'evolutioncheck')).toEqual(['bodyPhoto', 'programMsg'])
  expect(shown('comunicationcheck')).toEqual([])
})

it.each([
  ['active', 'RENSUS', new Date(2027, 2, 10, 12)],
  ['past_due', 'PAYSUS', new Date(2027, 2, 9)],
] as const)('shows the end of a period with the status "%s" as %s', (status, key, start) => {
  const subscriptionData = {
    professionalId: 'laura',
    status,
    planActiveDate: new Date(2027, 1, 3),
    current_period_end: new Date(2027, 2, 10, 12),
    lastDayToPay: '2027-03-09',
  }
  const client = { _id: 'nora', personalData: {}, subscriptionData } as Client
  expect(subscriptionEntries(client)[1]).toMatchObject({
    title: `clients.clientside.planification.${key}`,
    start,
  })
})

it('combines items of the same kind on a day for phones, completed if all items are', () => {
  const done = { completed: true }
  const items = [
    item('workout', { _id: 'legs', ...done }),
    item('workout', { _id: 'arms' }),
    item('cardio', { _id: 'run', ...done }),
    item('cardio', { _id: 'swim', ...done }),
    item('workout', { _id: 'later', date: new Date(2027, 2, 4, 12) }),
  ]
  const marks = combineByKind(monthEntries(items, []))
  expect(marks.map(({ id, title, item }) => [id, title, item.completed])).toEqual([
    ['legs', 'A workout, A workout', false],
    ['run', 'A cardio, A cardio', true],
    ['later', 'A workout', false],
  ])
})
