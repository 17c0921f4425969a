/**
 * An event on a client's calendar may come from a task of a program (`programTask`) or a post of a group
 * (`calEventCommunityOrigin`). When the event is removed together with its program or post, both are stored in
 * `formerTask` and `formerPost`. So it is known which events belong to the same task, and nobody has to do a task
 * twice.
 */
import type { CalEvent } from '@/both/contract/calEvents'
import type { Selector } from '@/both/selector/types'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { planDelivery } from './deliveries'

function standingForSame(event: CalEvent): Selector | undefined {
  const { idClientProgram, title, day } = event
  const [task, post] = [
    event.programTask?.id ?? event.formerTask,
    event.calEventCommunityOrigin ?? event.formerPost,
  ]
  if (idClientProgram && task) return { idClientProgram, 'programTask.id': task }
  if (post) return { calEventCommunityOrigin: post }
  // The first events that were removed with a program do not store their task.
  return idClientProgram ? { idClientProgram, title, day } : undefined
}

/** Returns the open event for the same task as an event that was removed. */
export function openEventOfSameTask(event: CalEvent) {
  const same = event.removed && standingForSame(event)
  const { clientId, type } = event
  const open = { clientId, type, completed: false, removed: { $ne: true } }
  return same ? db.CalEvents.findOne({ ...open, ...same }) : undefined
}

/**
 * Takes an event off the calendar because its program or group no longer asks for it. If the task is given again later,
 * it gets a new event. (An event that somebody deletes for one client keeps its `programTask`, so that it does not come
 * back.)
 */
export function removeFromCalendar({ _id, programTask, calEventCommunityOrigin: formerPost }: CalEvent) {
  const former = { formerTask: programTask?.id, formerPost }
  const gone = { ...former, programTask: undefined, calEventCommunityOrigin: undefined }
  db.CalEvents.change(_id, event => Object.assign(event, gone, { removed: true, updatedAt: now() }))
  planDelivery(db.CalEvents.findOne(_id)!)
}

/**
 * Puts an event back on the calendar, for example because the client has done it all the same. An open event for the
 * same task is removed.
 */
export function restore(event: CalEvent) {
  const { _id, formerTask, formerPost, date } = event
  const twin = openEventOfSameTask(event)
  db.CalEvents.change(_id, draft => {
    if (formerTask) draft.programTask = { id: formerTask, date }
    if (formerPost) draft.calEventCommunityOrigin = formerPost
    Object.assign(draft, { removed: false, formerTask: undefined, formerPost: undefined })
  })
  if (twin) removeFromCalendar(twin)
}
