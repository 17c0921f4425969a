// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen } from '@testing-library/vue'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { monthsAfter } from '@/both/days'
import { dayAfter, today, type Day } from '@/core/helpers/days'
import { useTexts } from '@/i18n/testing'
import DatePicker from './DatePicker.vue'
import DateRangePicker from './DateRangePicker.vue'
import { parseDay, parseRange, type DayRange } from './typedDays'

const user = userEvent.setup()
const day = (text: string) => text as Day

beforeAll(() => useTexts('es'))
afterEach(cleanup)

it.each([
  ['05/03/2027', '2027-03-05'],
  ['5-3-27', '2027-03-05'],
  ['05032027', '2027-03-05'],
  ['050327', '2027-03-05'],
  ['24.12.85', '1985-12-24'],
  ['1985-12-24', '1985-12-24'],
  ['29/02/2028', '2028-02-29'],
  ['29/02/2027', undefined],
  ['13/13/2027', undefined],
  ['15/12', undefined],
  ['1990', undefined],
  ['19/90', undefined],
  ['5/32027', undefined],
  ['15122', undefined],
  ['mañana', undefined],
])('reads %s as %s', (text, expected) => expect(parseDay(text)).toBe(expected))

it('reads a range of two dates in any order, and a single date as a range of one day', () => {
  const week = { start: '2027-03-01', end: '2027-03-07' }
  expect(parseRange('01/03/2027 - 07/03/2027')).toEqual(week)
  expect(parseRange('7-3-2027 - 1-3-2027')).toEqual(week)
  expect(parseRange('01/03/2027')).toEqual({ start: '2027-03-01', end: '2027-03-01' })
  expect(parseRange('01/03/2027 - 31/02/2027')).toBeUndefined()
  expect(parseRange('01/03/2027 - 07/03'), 'without a year').toBeUndefined()
})

it('adds months without skipping a short month, even over the end of a year', () => {
  expect(monthsAfter(day('2027-01-31'), 1)).toBe('2027-02-28')
  expect(monthsAfter(day('2027-12-31'), 2)).toBe('2028-02-29')
  expect(monthsAfter(day('2027-01-15'), -1)).toBe('2026-12-15')
})

it.each(['31121990', '31/12/1990'])('adds the slashes while the user types %s', async typed => {
  render(DatePicker)
  const field = screen.getByRole<HTMLInputElement>('textbox')
  for (const key of typed) {
    await user.type(field, key)
    expect('31/12/1990').toContain(field.value)
  }
  expect(field.value).toBe('31/12/1990')
})

it('updates the model when the user presses Escape, so that a form can ask about unsaved input', async () => {
  let value: Day | undefined
  render(DatePicker, { props: { 'onUpdate:modelValue': (now?: Day) => (value = now) } })
  await user.type(screen.getByRole('textbox'), '5-3-27{Escape}')
  expect(value).toBe('2027-03-05')
})

it('keeps invalid text in the field with an error, and has no value until it is valid', async () => {
  let value: Day | undefined = day('2027-03-05')
  const { rerender } = render(DatePicker, {
    props: {
      modelValue: value,
      min: day('2027-01-01'),
      'onUpdate:modelValue': (now?: Day) => rerender({ modelValue: (value = now) }),
    },
  })
  const field = screen.getByRole<HTMLInputElement>('textbox')
  await user.clear(field)
  await user.type(field, '31022027{Enter}')
  expect([field.value, value]).toEqual(['31/02/2027', undefined])
  expect(screen.getByRole('alert').textContent).toMatch(/^Ese día no existe/)
  await user.clear(field)
  await user.type(field, 'mañana{Enter}')
  expect(screen.getByRole('alert').textContent).toBe('Escribe la fecha como DD/MM/AAAA.')
  await user.clear(field)
  await user.type(field, '31122026{Tab}')
  expect(value).toBeUndefined()
  expect(screen.getByRole('alert').textContent).toBe('Elige una fecha a partir del 01/01/2027.')
  await user.clear(field)
  await user.type(field, '1/2/27{Enter}')
  expect([field.value, value]).toEqual(['01/02/2027', '2027-02-01'])
  expect(screen.queryByRole('alert')).toBeNull()
  await user.clear(field)
  await user.type(field, 'febrero{Tab}')
  await user.clear(field)
  await user.type(field, 'febrero{Tab}')
  expect(screen.getByRole('alert'), 'typed again').toBeTruthy()
  await user.clear(field)
  await user.type(field, '1-2-2027')
  expect([value, screen.queryByRole('alert')], 'before the field is left').toEqual(['2027-02-01', null])
})

it('chooses a day by keyboard, and returns the focus to the field', async () => {
  const picked: (Day | undefined)[] = []
  render(DatePicker, {
    props: { modelValue: day('2027-03-31'), 'onUpdate:modelValue': (now?: Day) => picked.push(now) },
  })
  await user.click(screen.getByRole('button', { name: 'Elegir fecha' }))
  await screen.findByRole('dialog')
  await user.keyboard('{ArrowRight}{PageUp}{Home}{Enter}')
  expect(picked).toEqual(['2027-03-01'])
  expect(document.activeElement).toBe(screen.getByRole('textbox'))
})

it('chooses a range by its first and last day, or by its name', async () => {
  const picked: (DayRange | undefined)[] = []
  render(DateRangePicker, {
    props: {
      modelValue: { start: day('2027-03-10'), end: day('2027-03-11') },
      'onUpdate:modelValue': (now?: DayRange) => picked.push(now),
    },
  })
  const open = () => user.click(screen.getByRole('button', { name: 'Elegir periodo' }))
  await open()
  await user.click(screen.getByRole('button', { name: /\b20 mar 20/ }))
  await user.click(screen.getByRole('button', { name: /\b4 mar 20/ }))
  await open()
  await user.click(screen.getByRole('button', { name: 'Últimos 7 días' }))
  expect(picked).toEqual([
    { start: '2027-03-04', end: '2027-03-20' },
    { start: dayAfter(today(), -6), end: today() },
  ])
})
