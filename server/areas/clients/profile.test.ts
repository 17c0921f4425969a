import { expect, it } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { findProfileChanges } from './profile'

it('does not treat the translation of a default goal as a change', () => {
  const goal = 'Lose weight I want to lose weight without going hungry'
  const start = { phone: '', notes: goal } as Parameters<typeof findProfileChanges>[2]
  const changed = { personalData: { notes: 'A colleague has written more' }, subscriptionData: {} } as Client
  expect(findProfileChanges(changed, start, { ...start, phone: '600' })).toMatchObject({
    phone: '600',
    notes: 'A colleague has written more',
  })
})
