import { chatLimitsOf, hasNoMessagesLeft } from '@/both/chatLimits'
import type { Client } from '@/both/contract/clients'
import { refuse } from '../../rights/refuse'
import { repeatWork } from '../../work/dueWork'
import { db } from '../../store/store'

const ownerOf = ({ subscriptionData }: Client) => db.Professionals.findOne(subscriptionData.professionalId)

export const hasMessagesLeft = (client: Client) =>
  !hasNoMessagesLeft(client.subscriptionData.configChat, ownerOf(client))

/** Counts one message against the client's monthly limit. Refuses if no message is left. */
export function countMessage(client: Client) {
  if (!hasMessagesLeft(client)) refuse('noMessagesLeft')
  const limits = chatLimitsOf(client.subscriptionData.configChat, ownerOf(client))
  if (limits.numLimitChat < 0 || limits.msgPendingSend <= 0) return
  const configChat = { ...limits, msgPendingSend: limits.msgPendingSend - 1 }
  db.Clients.change(client._id, draft => (draft.subscriptionData.configChat = configChat))
}

const firstOfNextMonth = (day: Date) => new Date(day.getFullYear(), day.getMonth() + 1, 1)

repeatWork('refillChats', firstOfNextMonth, () => {
  const isLimited = { 'subscriptionData.configChat.numLimitChat': { $gte: 0 } }
  for (const { _id, subscriptionData } of db.Clients.find(isLimited)) {
    const { numLimitChat, msgPendingSend } = subscriptionData.configChat!
    if (msgPendingSend === numLimitChat) continue
    db.Clients.change(_id, draft => (draft.subscriptionData.configChat!.msgPendingSend = numLimitChat))
  }
})
