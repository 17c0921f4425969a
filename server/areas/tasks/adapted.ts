import type { CalEvent } from '@/both/contract/calEvents'
import { isSame } from '@/both/edits'

const isSameTime = (one?: Date, other?: Date) => one?.getTime() === other?.getTime()

/**
 * Call it with every edit of an event. If the event comes from a program or a group, it is marked as adapted for this
 * client, and later changes of the program or the group no longer affect it.
 */
export const noteAdapted = (edited: CalEvent, before: CalEvent) => {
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
 * Whether two planned messages have the same text. A trainer who changes the text becomes the author of the message.
 */
export const hasSameWords = (one: Words, other: Words) =>
  one.msgText === other.msgText && one.content?.id === other.content?.id
