import { expect, test, vi } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { askAndDo } from '@/kit/messages'
import { cancelAtPeriodEnd } from './changeSubscription'

vi.mock('@/kit/messages')

test.each<[Client['subscriptionData']['status'], string]>([
  ['active', 'FINISHSUBS'],
  ['trialing', 'FINISHTRIAL'],
  ['incomplete', 'FINISHUNPAID'],
  ['past_due', 'FINISHOWED'],
  ['issue', 'FINISHOWED'],
])('says what canceling a subscription with the status %s means: %s', async (status, key) => {
  await cancelAtPeriodEnd({ _id: 'ana', subscriptionData: { professionalId: 'laura', status } })
  expect(askAndDo).toHaveBeenLastCalledWith(expect.objectContaining({ text: `clients.managesubs.${key}` }))
})
