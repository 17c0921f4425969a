import { expect, test } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import type { Plan } from '@/both/contract/products'
import { textsOfChange } from './changeTexts'
import type { Subscription } from './states'

const tags: Automation = { type: 'clientTags', tags: ['online'] }
const voucher: Automation = { type: 'sessionsBonus', name: 'Two a month', sessions: '2' }

test('says when messages come with the new plan, because the chat limit of the former plan ends', () => {
  const configChat = { numLimitChat: 10, msgPendingSend: 0, productId: 'former' }
  const next = { cents: 9000, currency: 'eur', isAtOnce: false, isReturn: false }
  const texts = textsOfChange(
    { status: 'active', configChat } as Subscription,
    { automations: [] } as never,
    next,
  )
  expect(texts).toContain('modals.modifysubscriptionplan.SESSIONS')
})

test.each<[string, Automation[], isAtOnce: boolean, string[]]>([
  ['a plan without sessions, now', [tags], true, []],
  ['a plan with sessions, now', [tags, voucher], true, ['modals.modifysubscriptionplan.SESSIONSLATER']],
  ['a plan without sessions, later', [tags], false, ['modals.modifysubscriptionplan.SESSIONS']],
  ['a plan without content, later', [], false, []],
])('promises only what a plan includes: %s', (_, automations, isAtOnce, expected) => {
  const subscription = { status: 'active' } as Subscription
  const next = { cents: 4900, currency: 'eur', isAtOnce, isReturn: false }
  const [, ...texts] = textsOfChange(subscription, { automations } as Plan, next)
  expect(texts).toEqual(expected)
})
