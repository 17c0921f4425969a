import { now } from '../../time/clock'
import { defineBulkWork } from '../../work/bulkWork'
import { db } from '../../store/store'
import type { Content } from '../messaging'
import { messagesBetween } from './conversations'
import { sendMessage } from './sendMessage'

interface Sending extends Content {
  /** The id of the sender's professional document. */
  from: string
  /**
   * The id of this message to many clients. The id stays the same if the work is repeated after a failure, so that
   * nobody gets the message twice.
   */
  sendingId: string
}

const HOUR = 3_600_000

/**
 * Whether the new message repeats the last message of the conversation: the sender has sent the client the same text
 * less than an hour ago. The sender has then probably tried again, because the first attempt got no response.
 */
const wasJustSent = ({ from, content }: Sending, to: string) => {
  const [last] = db.Messages.find(messagesBetween(from, to), { sort: { createdAt: -1 }, limit: 1 })
  return (
    last?.from._id === from && last.content === content && now().getTime() - last.createdAt.getTime() < HOUR
  )
}

/** Sends a message to many clients, by their ids. */
export const sendingToMany = defineBulkWork<Sending, string>('messageToMany', sending => to => {
  const { sendingId, ...message } = sending
  const _id = sendingId + to
  if (!db.Clients.findOne(to) || db.Messages.findOne(_id) || wasJustSent(sending, to)) return
  sendMessage({ ...message, _id, to })
})
