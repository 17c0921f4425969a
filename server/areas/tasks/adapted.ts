import type { CalEvent } from '@/both/contract/calEvents'
import { isSame } from '@/both/edits'

const isSameTime = (one?: Date, other?: Date) => one?.getTime() === other?.getTime()

/**
 * Marks an edited event as adapted for its client, if it comes from a program or a group. Later changes of the program
 * or the group then no longer change the event. Call it with every edit.
 */
export const markAdapted = (edited: CalEvent, before: CalEvent) => {
  const isForMany = !!(edited.programTask ?? edited.calEventCommunityOrigin)
  if (isForMany && !isSame({ ...edited, updatedAt: undefined }, { ...before, updatedAt: undefined }))
    edited.adapted = true
}

/** Whether an event of a program or a group was changed, moved or deleted for this client. */
export const isAdapted = (event: CalEvent) => {
  const { programTask: task, calEventCommunityOrigin: postId, date, payload: session } = event
  if (!task) return !!postId && (!!event.adapted || !!event.removed)
  return (
    !!event.adapted ||
    !!task.adapted ||
    !!event.removed ||
    !isSameTime(task.date, date) ||
    !isSameTime(session?.createdAt, session?.updatedAt)
  )
}

type Words = Pick<CalEvent, 'msgText' | 'content'>
/**
 * Whether two versions of a planned message have the same text and voice message. A trainer who changes the message
 * becomes its sender.
 */
export const hasSameMessage = (one: Words, other: Words) =>
  one.msgText === other.msgText && one.content?.id === other.content?.id
