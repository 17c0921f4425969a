import { expect, it, vi } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { useTexts } from '@/i18n/testing'
import { archivingDay, calculateAge, lastRegisteredWeight, serviceText } from './profile'
import { limitsToSave } from './limitsToSave'

useTexts('es')

const client = (fields: Partial<Client> = {}): Client => ({
  _id: 'ana',
  personalData: { name: 'Ana' },
  subscriptionData: { professionalId: 'laura' },
  ...fields,
})
const kilos = (current: string, id = 'nfdskjnfds83') => ({ id, current })
const check = (weight?: number) => ({ date: new Date(), metrics: { nfdskjnfds83: weight } })

it('returns the weight of the latest record, or the starting weight if there are no records', () => {
  const weightOf = (evolution: Client['evolution']) => lastRegisteredWeight(client({ evolution }))
  expect(weightOf(undefined)).toBe('')
  expect(weightOf({ metrics: [kilos('64')] })).toBe('64')
  expect(weightOf({ metrics: [kilos('90', 'waist'), kilos('64')] })).toBe('')
  expect(weightOf({ metrics: [kilos('64')], checks: [check(63), check(62)] })).toBe(63)
  expect(weightOf({ metrics: [kilos('64')], checks: [check(), check(63)] })).toBe('')
})

it('returns the services as text, and the age in years', () => {
  const text = (services?: string[]) => serviceText({ name: 'Ana', services })
  expect([undefined, ['Nutrición', 'Entrenamiento'], ['Nutrición'], []].map(text)).toEqual([
    'Sin especificar',
    'Entrenamiento, Nutrición',
    'Nutrición',
    '',
  ])
  vi.useFakeTimers({ now: new Date('2020-07-01') })
  const born = ['2000-01-01', '2000-12-01', 'no date'].map(text => new Date(text))
  expect([undefined, ...born].map(calculateAge)).toEqual(['', 20, 19, ''])
  vi.useRealTimers()
})

it.each<[Partial<Client['subscriptionData']>, string]>([
  [{}, '04/05/2100, por una automatización'],
  [{ status: 'active', cancel_at_period_end: true }, '04/05/2100, por una automatización'],
  [{ status: 'active' }, 'Cuando termine su plan, por una automatización'],
  [
    { status: 'active', current_period_end: new Date('2100-04-01') },
    'Cuando termine su plan, por una automatización',
  ],
  [
    { status: 'active', cancel_at_period_end: true, current_period_end: new Date('2100-06-01') },
    'Cuando termine su plan, por una automatización',
  ],
  [{ status: 'active', archivedAt: new Date('2100-03-01') }, '01/03/2100'],
])('says when a client with %j will be archived: %s', (fields, expected) => {
  const end = new Date('2100-05-04')
  const data = { professionalId: 'laura', activeUntil: end, current_period_end: end, ...fields }
  expect(archivingDay(data)).toBe(expected)
})

it.each([
  [5, undefined, [5, 5]],
  [-1, undefined, [-1, 0]],
  [2, 3, [2, 3]],
])('saves the message limit %s with %s messages left as %j', (limit, pending, saved) => {
  expect(limitsToSave(limit, pending)).toEqual(saved)
})
