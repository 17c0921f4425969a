import { expect, it } from 'vitest'
import type { Plan } from './contract/products'
import { planForClient } from './subscribeRules'

const plan = { _id: 'plan', trialPeriod: 14, firstMonthExtra: 80 } as Plan
const other = { professionalId: 'me', plan_name: 'Oro', plan_id: 'other' } as const

type Held = Parameters<typeof planForClient>[1]
type Told = Plan['trialPeriod']

it.each<[who: string, held: Held, trialPeriod: Told, firstMonthExtra?: number]>([
  ['a visitor', undefined, 14, 80],
  [
    'who has had the trial and paid',
    { ...other, triedPlans: ['plan'], paidPlans: ['plan'] },
    false,
    undefined,
  ],
  [
    'who comes from another plan, and pays when that would have been paid',
    { ...other, status: 'active' },
    false,
    80,
  ],
  ['whose other plan is over', { ...other, status: 'canceled' }, 14, 80],
  ['who has never paid the other one', { ...other, status: 'incomplete' }, 14, 80],
])('tells %s the trial and the first payment that will be', (_, held, trialPeriod, firstMonthExtra) => {
  expect(planForClient(plan, held)).toMatchObject({ trialPeriod, firstMonthExtra })
})

it('tells whoever comes back to a plan only those sessions that come again', () => {
  const once = { type: 'sessionsBonus', sessions: '10' }
  const monthly = { ...once, renew: { renewEveryNumber: '1', renewPeriod: 'months' } }
  const back: Held = { ...other, status: 'canceled', paidPlans: ['plan'] }
  const told = [once, monthly].map(pack => planForClient({ ...plan, automations: [pack] } as Plan, back))
  expect(told.map(({ automations }) => automations)).toEqual([[], [monthly]])
})
