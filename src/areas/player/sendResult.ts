/**
 * Sends results through the outbox, so that a client can finish a workout while offline. The result waits on this
 * device until there is a connection.
 */
import { hasArrived, send, waitingAt, type FileToSend } from '@/core/outbox'
import type { Call } from '@/core/outbox/waiting'
import { useAction } from '@/kit/actions'
import { showSaved } from '@/kit/waiting'
import { outboxKeysOfRun } from './runStorage'
import { placeOfResult } from './resultInOutbox'

export interface Result {
  /** The id of the event. If the event does not exist yet, the id of the group's post that contains the task. */
  taskId: string
  title: string
  /** The call that creates the event from a group's post. Undefined if the event already exists. Runs before `call`. */
  before?: Call
  call: Call
  /** Sent after the result. If sending the photo fails, the result is stored anyway. */
  photo?: { file: FileToSend; before?: Call; call: Call }
}

const sendResult = ({ taskId, title, before, call, photo }: Result) => {
  const place = placeOfResult(taskId)
  // If an earlier result of this task is still waiting, the new result replaces the earlier result.
  for (const older of waitingAt(place)) {
    if (older.call.name === call.name || (photo && older.files.length)) older.takeBack()
  }
  const entry = send({ place, title, before, call, ...outboxKeysOfRun(taskId) })
  if (photo) send({ place, follows: entry.id, before: photo.before, call: photo.call, files: [photo.file] })
  return entry
}

/**
 * Returns an action that sends the result, shows a message, and calls `sent`. Online, the action first waits until the
 * server has stored the result. If the server refuses the result, the user sees the reason, and the form stays open.
 */
export const useResultSending = (
  result: () => Result,
  texts: () => { title: string; text: string },
  sent: () => unknown,
) =>
  useAction(async () => {
    const { title, text } = texts()
    showSaved(await hasArrived(sendResult(result())), title, text)
    try {
      await sent()
    } catch (error) {
      // `sent` opens another screen, which may fail to load while offline. The result is not lost in this case, so the
      // user sees no error.
      console.error(error)
    }
  })
