import type { CalEvent } from '@/both/contract/calEvents'
import { isSame } from '@/both/edits'

const isSameTime = (one?: Date, other?: Date) => one?.getTime() === other?.getTime()

/** To be called with every edit: what came with a program, or from a group, is this client's own from then on. */
export const noteAdapted = (edited: CalEvent, before: CalEvent) => {
  const isForMany = !!(edited.programTask ?? edited.calEventCommunityOrigin)
  if (isForMany && !isSame({ ...edited, updatedAt: undefined }, { ...before, updatedAt: undefined }))
    edited.adapted = true
}

/** Whether somebody has changed, moved or deleted for this client what a program or a group has planned. */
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
/** Whoever changes the words of a planned message says them from then on. */
export const hasSameWords = (one: Words, other: Words) =>
  one.msgText === other.msgText && one.content?.id === other.content?.id
