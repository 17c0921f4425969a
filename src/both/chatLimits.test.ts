import { expect, it } from 'vitest'
import { hasNoMessagesLeft, mayWriteTo } from './chatLimits'
import type { Client } from './contract/clients'
import type { Professional } from './contract/core'

const owner = (limitChat: string | boolean, limitNumChat: number, withAll?: string) =>
  ({
    _id: 'owner',
    preferences: { chat: { withAll, preferencesLimitChat: { limitChat, limitNumChat } } },
  }) as Professional
const own = (numLimitChat: number, msgPendingSend: number) => ({ numLimitChat, msgPendingSend })

it.each([
  ['the own limit, with messages left', own(10, 3), owner('true', 0), false],
  ['the own limit, used up', own(10, 0), owner('false', -1), true],
  ['no own limit', own(-1, 0), owner('true', 0), false],
  ['an own limit without a count, where the team has one', own(10, -1), owner('true', 5), true],
  ['an own limit without a count, where the team has none', own(10, -1), owner('false', -1), false],
  ['the team’s limit', undefined, owner('true', 30), false],
  ['the team’s limit of none at all', undefined, owner('true', 0), true],
  ['a limit stored as a flag, which does not count', undefined, owner(true, 0), false],
  ['no preferences', undefined, undefined, false],
])('knows by %s whether a client may write on', (_, limits, team, isBlocked) => {
  expect(hasNoMessagesLeft(limits, team)).toBe(isBlocked)
})

it('lets clients write to whoever looks after them, and to an owner who chats with all', () => {
  const client = { subscriptionData: { professionalId: 'owner', collaboratorId: ['carer'] } } as Client
  const may = (memberId: string, withAll?: string) =>
    mayWriteTo(client, owner('false', -1, withAll), memberId)
  expect([may('carer', 'no'), may('owner'), may('owner', 'yes')]).toEqual([true, true, true])
  expect([may('owner', 'no'), may('other')]).toEqual([false, false])
  client.subscriptionData.collaboratorId = []
  expect(may('owner', 'no'), 'somebody has to answer').toBe(true)
})
