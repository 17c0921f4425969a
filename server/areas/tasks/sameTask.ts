/**
 * An event on a client's calendar may come from a task of a program (`programTask`) or a post of a group
 * (`calEventCommunityOrigin`). If the event is removed because its task or post was removed, the ids of the task and
 * the post move to `formerTask` and `formerPost`. A later event for the same task can then be recognized, so that no
 * client has to do a task twice.
 */
import type { CalEvent } from '@/both/contract/calEvents'
import type { Selector } from '@/both/selector/types'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { planDelivery } from './deliveries'

function selectSameTask(event: CalEvent): Selector | undefined {
  const { idClientProgram, title, day } = event
  const [task, post] = [
    event.programTask?.id ?? event.formerTask,
    event.calEventCommunityOrigin ?? event.formerPost,
  ]
  if (idClientProgram && task) return { idClientProgram, 'programTask.id': task }
  if (post) return { calEventCommunityOrigin: post }
  // Events that older versions of the application have removed do not store their task. So the title and the day are
  // compared.
  return idClientProgram ? { idClientProgram, title, day } : undefined
}

/**
 * If `event` was removed, returns the open event that the client has to do instead. Both events belong to the same
 * task.
 */
export function openEventOfSameTask(event: CalEvent) {
  const same = event.removed && selectSameTask(event)
  const { clientId, type } = event
  const open = { clientId, type, completed: false, removed: { $ne: true } }
  return same ? db.CalEvents.findOne({ ...open, ...same }) : undefined
}

/**
 * Removes an event from the calendar because its program or group no longer contains the task. If the client gets the
 * task again later, a new event is created. An event that a trainer has deleted by hand is only marked as removed. It
 * keeps its `programTask`, so that no new one is created.
 */
export function removeFromCalendar({ _id, programTask, calEventCommunityOrigin: formerPost }: CalEvent) {
  const former = { formerTask: programTask?.id, formerPost }
  const cleared = { ...former, programTask: undefined, calEventCommunityOrigin: undefined }
  db.CalEvents.change(_id, event => Object.assign(event, cleared, { removed: true, updatedAt: now() }))
  planDelivery(db.CalEvents.findOne(_id)!)
}

/**
 * Puts a removed event back on the calendar, for example because the client has completed it on an offline device. If
 * there is an open event for the same task, removes the open event.
 */
export function restoreEvent(event: CalEvent) {
  const { _id, formerTask, formerPost, date } = event
  const replacement = openEventOfSameTask(event)
  db.CalEvents.change(_id, draft => {
    if (formerTask) draft.programTask = { id: formerTask, date }
    if (formerPost) draft.calEventCommunityOrigin = formerPost
    Object.assign(draft, { removed: false, formerTask: undefined, formerPost: undefined })
  })
  if (replacement) removeFromCalendar(replacement)
}
