import type { CalEvent } from '@/both/contract/calEvents'
import type { Selector } from '@/both/selector/types'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { planDelivery } from './deliveries'

// An event stands for what has planned it: a task of one of the client's programs, or a post of a group. Whatever is
// taken away, changed and given back, by this it is known which event is the same task as another one.

function standingForSame(event: CalEvent): Selector | undefined {
  const { idClientProgram, title, day } = event
  const [task, post] = [
    event.programTask?.id ?? event.formerTask,
    event.calEventCommunityOrigin ?? event.formerPost,
  ]
  if (idClientProgram && task) return { idClientProgram, 'programTask.id': task }
  if (post) return { calEventCommunityOrigin: post }
  // The first ones that were taken off with a program do not tell for what they stood.
  return idClientProgram ? { idClientProgram, title, day } : undefined
}

/** What is still to be done for the same task as an event that was taken off the calendar. */
export function openTwinOf(event: CalEvent) {
  const same = event.removed && standingForSame(event)
  const { clientId, type } = event
  const open = { clientId, type, completed: false, removed: { $ne: true } }
  return same ? db.CalEvents.findOne({ ...open, ...same }) : undefined
}

/**
 * Takes an event off the calendar together with what has planned it: comes that back, it is planned anew. What somebody
 * deletes for one client goes on standing for its task, and does not come back.
 */
export function withdraw({ _id, programTask, calEventCommunityOrigin: formerPost }: CalEvent) {
  const former = { formerTask: programTask?.id, formerPost }
  const gone = { ...former, programTask: undefined, calEventCommunityOrigin: undefined }
  db.CalEvents.change(_id, event => Object.assign(event, gone, { removed: true, updatedAt: now() }))
  planDelivery(db.CalEvents.findOne(_id)!)
}

/** What was done all the same stands for its task again, and nobody has to do that twice. */
export function restore(event: CalEvent) {
  const { _id, formerTask, formerPost, date } = event
  const twin = openTwinOf(event)
  db.CalEvents.change(_id, draft => {
    if (formerTask) draft.programTask = { id: formerTask, date }
    if (formerPost) draft.calEventCommunityOrigin = formerPost
    Object.assign(draft, { removed: false, formerTask: undefined, formerPost: undefined })
  })
  if (twin) withdraw(twin)
}
