import { expect, it } from 'vitest'
import type { CalEventNutrition } from '@/both/contract/nutritionEvents'
import { today } from '@/core/helpers/days'
import { daysAfter } from '@/both/days'
import { useTexts } from '@/i18n/testing'
import { daysText, plannedFor } from './plannedDays'

useTexts('es')
const onDays = (...days: number[]) =>
  days.map((days, at) => ({
    _id: `event${at}`,
    clientId: 'client',
    professionalId: 'trainer',
    title: 'Ligero',
    completed: false,
    type: 'nutritionPlan',
    nutritionPlanId: 'plan',
    repeatNutrition: 'series',
    day: daysAfter(today(), days),
    date: new Date(),
    daysRepeat: 'L,X hasta 30/11/2026',
  })) as CalEventNutrition[]

it.each([
  [onDays(0, 7, 14), ''],
  [onDays(0, 14, 28), ', cada 2 semanas'],
  [onDays(0, 6, 14, 20), ', cada 2 semanas'],
  [onDays(0, 14, 21), ''],
  [onDays(0), ''],
])('shows the number of weeks between the repetitions of a series', (events, rhythm) =>
  expect(daysText(plannedFor('plan', events)[0]!)).toMatch(new RegExp(`^Lunes, miércoles${rhythm}: `)),
)
