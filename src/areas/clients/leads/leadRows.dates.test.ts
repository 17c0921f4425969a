import { expect, test } from 'vitest'
import type { Day } from '@/core/helpers/days'
import { csvRow, isWithin, leadType } from './leadRows'

const lead = (createdAt?: Date, type?: string) => ({ _id: 'one', professionalId: 'me', createdAt, type })

test('a range holds what was created between the beginnings of its days', () => {
  const [start, end] = ['2026-03-01', '2026-03-05'] as Day[]
  const marchAt = (day: number, hour: number) => lead(new Date(2026, 2, day, hour))
  const inRange = [marchAt(1, 0), marchAt(5, 0)]
  const outside = [marchAt(0, 23), marchAt(5, 10), lead()]
  expect([...inRange, ...outside].filter(isWithin(start, end))).toEqual(inRange)
  expect(outside.filter(isWithin())).toEqual(outside)
  expect([marchAt(5, 10), marchAt(1, 0)].filter(isWithin(undefined, end))).toEqual([marchAt(1, 0)])
})

test('the file tells the local day and the stage in Spanish', () => {
  expect(csvRow(lead(new Date(2026, 2, 4, 0, 30), 'goal'))).toMatchObject({
    Fecha: '04/03/2026',
    Tipo: 'Abandono/dejo el registro en: Completar objetivo ',
    Producto: '',
  })
  expect(csvRow(lead(undefined, 'constructor'))).toMatchObject({ Fecha: '--', Tipo: 'Limite de plazas' })
  expect(leadType(lead(undefined, 'unheard of'))).toBe('leads.LIMITVACANCIES')
})
