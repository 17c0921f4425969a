import { expect, test, vi } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { askAndDo } from '@/kit/messages'
import { cancelAtPeriodEnd, voidOpenInvoices } from './changeSubscription'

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

test.each<[Client['subscriptionData']['status'], string]>([
  // The bank has not confirmed the last payment yet.
  ['active', 'VOIDRUNNING'],
  ['past_due', 'VOIDRUNNING'],
  ['canceled', 'VOIDTEXT'],
])('says whether a plan with the status %s continues if its invoice is voided: %s', async (status, key) => {
  await voidOpenInvoices({ _id: 'ana', subscriptionData: { professionalId: 'laura', status } })
  expect(askAndDo).toHaveBeenLastCalledWith(expect.objectContaining({ text: `clients.managesubs.${key}` }))
})
