import { expect, test } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { subscriptionLabels } from './labels'

const NOW = new Date(2026, 2, 10, 12)
const later = { cancel_at_period_end: true, current_period_end: new Date(2026, 2, 20, 12) }
const past = { cancel_at_period_end: true, current_period_end: new Date(2026, 2, 5, 12) }
const ended = ['error clients.table.WHEN05/03/2026', 'clients.table.DELETE']

test.each<[Partial<Client['subscriptionData']>, string[]]>([
  [{ status: 'active' }, ['ok team.ACTIVE']],
  [{ status: 'trialing', planActive: false }, ['ok team.ACTIVE', 'warning clients.table.PENDING']],
  [{ status: 'activeGuest' }, ['neutral clients.table.INVITE']],
  [
    { status: 'activeGuest', waitingForOfferedPlan: true },
    ['neutral clients.table.INVITE', 'neutral clients.table.PAYPLAN'],
  ],
  [
    { status: 'activeGuest', waitingForOfferedPlan: true, pendingInvitation: true },
    ['neutral clients.clientside.information.NOACCESS'],
  ],
  [
    { status: 'active', planActive: false, ...later },
    ['warning clients.table.FINISH20/03/2026', 'warning clients.table.PENDING'],
  ],
  [{ status: 'active', planActive: false, ...past }, ended],
  [{ status: 'canceled', ...later }, ['warning clients.table.CANCELDAY']],
  [{ status: 'canceled', ...later, ended_at: NOW }, ['error clients.managesubs.CANCEL']],
  [{ status: 'canceled', ...past }, ended],
  [{ status: 'canceled' }, ['error clients.managesubs.CANCEL']],
  [{ status: 'incomplete_expired' }, ['error clients.table.ERROR']],
  [{ status: 'issue' }, ['error clients.table.PAYNOT']],
  [{ status: 'incomplete' }, ['error clients.table.PAYINCOMPLETE']],
  [
    { status: 'past_due', ...later },
    ['error clients.table.ERROR', 'attention clients.table.PAYUNTIL20/03/2026'],
  ],
  [
    { status: 'past_due', ...later, lastDayToPay: '2026-03-19' },
    ['error clients.table.ERROR', 'attention clients.table.PAYUNTIL19/03/2026'],
  ],
  [{ status: 'past_due', ...past }, ['error clients.table.ERROR', 'attention clients.table.NEWINTENT']],
])('returns the labels of a subscription with %o', (subscription, expected) => {
  const labels = subscriptionLabels({ professionalId: 'me', ...subscription }, NOW)
  expect(labels.map(({ color, text }) => (color ? `${color} ${text}` : text))).toEqual(expected)
})
