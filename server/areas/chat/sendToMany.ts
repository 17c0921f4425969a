import { now } from '../../time/clock'
import { forMany } from '../../work/forMany'
import { db } from '../../store/store'
import type { Content } from '../messaging'
import { messagesBetween } from './conversations'
import { sendMessage } from './sendMessage'

interface Sending extends Content {
  /** The sender's own document. */
  from: string
  /** One for each sending: nobody gets it twice when the work begins anew. */
  sendingId: string
}

const HOUR = 3_600_000

/** Whoever sends the same at once again has not heard that it has gone out. */
const hasJustArrived = ({ from, content }: Sending, to: string) => {
  const [last] = db.Messages.find(messagesBetween(from, to), { sort: { createdAt: -1 }, limit: 1 })
  return (
    last?.from._id === from && last.content === content && now().getTime() - last.createdAt.getTime() < HOUR
  )
}

/** Messages to many clients, whose ids are noted with it. */
export const sendingToMany = forMany<Sending, string>('messageToMany', sending => to => {
  const { sendingId, ...message } = sending
  const _id = sendingId + to
  if (!db.Clients.findOne(to) || db.Messages.findOne(_id) || hasJustArrived(sending, to)) return
  sendMessage({ ...message, _id, to })
})
