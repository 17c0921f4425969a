/**
 * Results are sent through the outbox, so that a client can finish a workout while offline. They wait on this device
 * until there is a connection.
 */
import { hasArrived, send, waitingAt, type FileToSend } from '@/core/outbox'
import type { Call } from '@/core/outbox/waiting'
import { useAction } from '@/kit/actions'
import { saySent } from '@/kit/waiting'
import { outboxKeysOfRun } from './keptRun'
import { placeOfResult } from './waitingResult'

export interface Result {
  /** The id of the event, or of the group's post if there is no event yet. */
  taskId: string
  title: string
  before?: Call
  call: Call
  /** Sent after the result. If the photo fails, the result is stored all the same. */
  photo?: { file: FileToSend; before?: Call; call: Call }
}

const sendResult = ({ taskId, title, before, call, photo }: Result) => {
  const place = placeOfResult(taskId)
  // If the user finishes again before the last result was sent, the new result replaces the old one.
  for (const older of waitingAt(place)) {
    if (older.call.name === call.name || (photo && older.files.length)) older.takeBack()
  }
  const entry = send({ place, title, before, call, ...outboxKeysOfRun(taskId) })
  if (photo) send({ place, follows: entry.id, before: photo.before, call: photo.call, files: [photo.file] })
  return entry
}

/**
 * Returns an action that sends the result and shows a message: when the server has stored it or, offline, at once. If
 * the server rejects the result, the reason is shown and the form stays open.
 */
export const useResultSending = (
  result: () => Result,
  texts: () => { title: string; text: string },
  sent: () => unknown,
) =>
  useAction(async () => {
    const { title, text } = texts()
    saySent(await hasArrived(sendResult(result())), title, text)
    try {
      await sent()
    } catch (error) {
      // The next screen may fail to load while offline. The result is safe, so no error is shown.
      console.error(error)
    }
  })
