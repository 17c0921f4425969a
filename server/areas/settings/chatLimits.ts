import { chatLimitsOf, applyChatLimit } from '@/both/chatLimits'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { isSame } from '@/both/edits'
import { randomId } from '@/both/ids'
import { chatSettings } from '@/both/ownSettings'
import type { Selector } from '@/both/selector/types'
import { defineBulkWork } from '../../work/bulkWork'
import { db } from '../../store/store'

/**
 * Replaces the chat limit of each client by the team's monthly limit. Messages that a client has already sent this
 * month still count.
 */
export const limitingChats = defineBulkWork<number, string>('limitChats', limit => clientId => {
  const configChat = applyChatLimit(limit, db.Clients.findOne(clientId)?.subscriptionData.configChat)
  db.Clients.change(clientId, ({ subscriptionData }) => (subscriptionData.configChat = configChat))
})

type Limits = Client['subscriptionData']['configChat']

/**
 * Stores the team's former limit in the documents of clients who have no limit of their own. So the team's new limit
 * does not apply to these clients.
 */
const keepingLimits = defineBulkWork<Limits, string>('keepChatLimits', before => clientId => {
  db.Clients.change(clientId, ({ subscriptionData }) => (subscriptionData.configChat ??= before))
})

export const clientIdsOf = (professionalId: string, more: Selector = {}) =>
  db.Clients.find({ 'subscriptionData.professionalId': professionalId, ...more }, { fields: { _id: 1 } }).map(
    ({ _id }) => _id,
  )

/**
 * Applies a change of the team's chat limit to its clients. With `forAllClients`, all clients get the new limit.
 * Otherwise, existing clients keep the limit that they had. Call it in the transaction that changes the limit.
 */
export function applyTeamLimit(before: Professional, after: Professional, forAllClients: boolean) {
  const { _preferencesLimitChat: limit } = chatSettings(after)
  if (forAllClients) return limitingChats.enqueue(after._id, limit.limitNumChat, clientIdsOf(after._id))
  if (isSame(limit, chatSettings(before)._preferencesLimitChat)) return
  keepingLimits.enqueue(
    randomId(),
    chatLimitsOf(undefined, before),
    clientIdsOf(after._id, { 'subscriptionData.configChat': null }),
  )
}
