import { expect, test } from 'vitest'
import { controlsOf } from './controls'
import type { Subscription } from './states'

const running = { status: 'active', planActive: true } as const
const waiting = { status: 'active', planActive: false } as const
const expired = { status: 'incomplete_expired', planActive: false } as const
const ending = { cancel_at_period_end: true } as const

test.each<[Partial<Subscription>, wide: string, narrow: string, client: string]>([
  [running, 'cancelAtPeriodEnd modifyPlan', 'modifyPlan cancelAtPeriodEnd', 'cancelAtPeriodEnd'],
  [
    waiting,
    'initiateService cancelAtPeriodEnd modifyPlan',
    'initiateService modifyPlan cancelAtPeriodEnd',
    'cancelAtPeriodEnd',
  ],
  [
    { ...waiting, archived: true },
    'cancelAtPeriodEnd modifyPlan',
    'modifyPlan cancelAtPeriodEnd',
    'cancelAtPeriodEnd',
  ],
  [expired, 'modifyPlan', 'initiateService modifyPlan', ''],
  [{ ...expired, planActive: true }, 'modifyPlan', 'modifyPlan', ''],
  [{ ...expired, canceled_at: new Date() }, '', '', ''],
  [{ ...running, ...ending }, 'notCancelAtPeriodEnd', 'notCancelAtPeriodEnd', 'notCancelAtPeriodEnd'],
  [
    { ...waiting, ...ending },
    'initiateService notCancelAtPeriodEnd',
    'initiateService notCancelAtPeriodEnd',
    'notCancelAtPeriodEnd',
  ],
  [
    { ...expired, ...ending },
    'notCancelAtPeriodEnd',
    'initiateService notCancelAtPeriodEnd',
    'notCancelAtPeriodEnd',
  ],
  [{ ...running, status: 'canceled', ...ending }, '', '', ''],
  [{ status: 'activeGuest' }, '', '', ''],
])(
  'returns the actions for each role and screen width for a subscription with %o',
  (fields, wide, narrow, client) => {
    const subscription = { professionalId: 'me', ...fields }
    const shown = (...how: [Parameters<typeof controlsOf>[1], boolean]) =>
      controlsOf(subscription, ...how).join(' ')
    expect([shown('professional', false), shown('professional', true)]).toEqual([wide, narrow])
    expect([shown('client', false), shown('client', true)]).toEqual([client, client])
    expect([shown('collaborator', false), shown('collaborator', true)]).toEqual(['', ''])
  },
)
