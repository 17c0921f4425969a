import { expect, it } from 'vitest'
import { hasNoMessagesLeft, mayWriteTo, messagesLeftOf } from './chatLimits'
import type { Client } from './contract/clients'
import type { Professional } from './contract/core'

const owner = (limitChat: string | boolean, limitNumChat: number, withAll?: string) =>
  ({
    _id: 'owner',
    preferences: { chat: { withAll, preferencesLimitChat: { limitChat, limitNumChat } } },
  }) as Professional
const own = (numLimitChat: number, msgPendingSend: number) => ({ numLimitChat, msgPendingSend })

it.each([
  ['own limit with messages left', own(10, 3), owner('true', 0), false],
  ['own limit that is used up', own(10, 0), owner('false', -1), true],
  ['own limit of -1, which stands for no limit', own(-1, 0), owner('true', 0), false],
  ['own limit without a count, in a team with a limit', own(10, -1), owner('true', 5), true],
  ['own limit without a count, in a team without a limit', own(10, -1), owner('false', -1), false],
  ['limit of the team', undefined, owner('true', 30), false],
  ['limit of the team that permits no messages', undefined, owner('true', 0), true],
  ['limit of the team that is stored as a boolean, which does not count', undefined, owner(true, 0), false],
  ['no preferences', undefined, undefined, false],
])('decides whether a client has messages left: %s', (_, limits, team, isBlocked) => {
  expect(hasNoMessagesLeft(limits, team)).toBe(isBlocked)
})

it('counts the messages that are left only for clients with a limit', () => {
  const limits = [own(10, 3), undefined, own(-1, 0), own(10, -1)]
  expect(limits.map(each => messagesLeftOf(each, owner('true', 30)))).toEqual([3, 30, undefined, undefined])
})

it('lets clients write to their collaborators, and to an owner who chats with all clients', () => {
  const client = { subscriptionData: { professionalId: 'owner', collaboratorId: ['carer'] } } as Client
  const may = (memberId: string, withAll?: string) =>
    mayWriteTo(client, owner('false', -1, withAll), memberId)
  expect([may('carer', 'no'), may('owner'), may('owner', 'yes')]).toEqual([true, true, true])
  expect([may('owner', 'no'), may('other')]).toEqual([false, false])
  client.subscriptionData.collaboratorId = []
  expect(may('owner', 'no'), 'the owner chats with clients who have no collaborator').toBe(true)
})
