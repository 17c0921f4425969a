import { hasArrived, send, waitingAt, type FileToSend } from '@/core/outbox'
import type { Call } from '@/core/outbox/waiting'
import { useAction } from '@/kit/actions'
import { saySent } from '@/kit/waiting'
import { heldRun } from './keptRun'
import { placeOfResult } from './waitingResult'

export interface Result {
  /** Of the event, or of the post that becomes one. */
  taskId: string
  title: string
  before?: Call
  call: Call
  /** Follows by itself: nobody waits for it, and it keeps nothing from being stored. */
  photo?: { file: FileToSend; before?: Call; call: Call }
}

const sendResult = ({ taskId, title, before, call, photo }: Result) => {
  const place = placeOfResult(taskId)
  // Whoever finishes once more before it has left means the newer one.
  for (const older of waitingAt(place)) {
    if (older.call.name === call.name || (photo && older.files.length)) older.takeBack()
  }
  const entry = send({ place, title, before, call, ...heldRun(taskId) })
  if (photo) send({ place, follows: entry.id, before: photo.before, call: photo.call, files: [photo.file] })
  return entry
}

/**
 * Sends a result and says so: once the server has it, or at once where that has to wait for a line. A refusal shows its
 * reason, and the form stays as it is.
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
      // A screen that cannot be fetched without a line must not look like a result that is lost.
      console.error(error)
    }
  })
