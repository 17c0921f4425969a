import { expect, it } from 'vitest'
import type { Plan } from './contract/products'
import { planForClient } from './subscribeRules'

const plan = { _id: 'plan', trialPeriod: 14, firstMonthExtra: 80 } as Plan
const other = { professionalId: 'me', plan_name: 'Oro', plan_id: 'other' } as const

type Subscription = Parameters<typeof planForClient>[1]
type Trial = Plan['trialPeriod']

it.each<[who: string, subscription: Subscription, trialPeriod: Trial, firstMonthExtra?: number]>([
  ['a visitor', undefined, 14, 80],
  [
    'a client who has already had the trial and paid',
    { ...other, triedPlans: ['plan'], paidPlans: ['plan'] },
    false,
    undefined,
  ],
  ['a client who changes from another plan', { ...other, status: 'active' }, false, 80],
  ['a client whose other plan has ended', { ...other, status: 'canceled' }, 14, 80],
  ['a client who has never paid the other plan', { ...other, status: 'incomplete' }, 14, 80],
])('returns the trial and the first payment for %s', (_, subscription, trialPeriod, firstMonthExtra) => {
  expect(planForClient(plan, subscription)).toMatchObject({ trialPeriod, firstMonthExtra })
})

it('leaves out sessions that a returning client does not get again', () => {
  const once = { type: 'sessionsBonus', sessions: '10' }
  const monthly = { ...once, renew: { renewEveryNumber: '1', renewPeriod: 'months' } }
  const back: Subscription = { ...other, status: 'canceled', paidPlans: ['plan'] }
  const plans = [once, monthly].map(offer => planForClient({ ...plan, automations: [offer] } as Plan, back))
  expect(plans.map(({ automations }) => automations)).toEqual([[], [monthly]])
})
