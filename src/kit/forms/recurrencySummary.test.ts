import { expect, it } from 'vitest'
import type { Day } from '@/core/helpers/days'
import { NO_REPETITION, type Repetition } from '@/core/helpers/repetition'
import { useTexts } from '@/i18n/testing'
import { recurrencySummary } from './recurrencySummary'

useTexts('es')
const on = (...numbers: number[]) => Array.from({ length: 7 }, (_, number) => numbers.includes(number))

const THURSDAY = '2026-12-24' as Day

it.each<[string, Partial<Repetition>, Day?]>([
  [
    'Se repite cada semana (lunes, miércoles y domingo), 4 veces cada uno.',
    { weekDays: on(0, 1, 3), forWeeks: '4' },
  ],
  [
    'Se repite cada 2 semanas (martes) hasta el 01/03/2027.',
    { weekDays: on(2), everyWeeks: '2', end: 'concreteDay', until: '2027-03-01' as Day },
  ],
  [
    'Empieza el jueves, 24 dic 2026, y se repite cada semana (lunes), 4 veces.',
    { weekDays: on(1), forWeeks: '4' },
    THURSDAY,
  ],
  ['Se repite cada semana (jueves), 4 veces.', { weekDays: on(4), forWeeks: '4' }, THURSDAY],
  [
    'Se repite cada semana (lunes) hasta el 01/03/2027.',
    { weekDays: on(1), end: 'concreteDay', until: '2027-03-01' as Day },
    THURSDAY,
  ],
  ['', { weekDays: on() }],
  ['', { weekDays: on(2), forWeeks: '' }],
])('describes a weekly rule: “%s”', (text, rule, start) =>
  expect(recurrencySummary({ ...NO_REPETITION, repeats: true, ...rule }, start)).toBe(text),
)
