import type { CalEvent } from '@/both/contract/calEvents'
import { isSame } from '@/both/edits'

const isSameTime = (one?: Date, other?: Date) => one?.getTime() === other?.getTime()

/** To be called with every edit: what came with a program is this client's own from then on. */
export const noteAdapted = (edited: CalEvent, before: CalEvent) => {
  const task = edited.programTask
  if (task && !isSame({ ...edited, updatedAt: undefined }, { ...before, updatedAt: undefined }))
    edited.programTask = { ...task, adapted: true }
}

/** Whether somebody has changed, moved or deleted for this client what a program has planned. */
export const isAdapted = ({ programTask: task, date, removed, payload: session }: CalEvent) =>
  !!task &&
  (!!task.adapted ||
    !!removed ||
    !isSameTime(task.date, date) ||
    !isSameTime(session?.createdAt, session?.updatedAt))

type Words = Pick<CalEvent, 'msgText' | 'content'>
/** Whoever changes the words of a planned message says them from then on. */
export const hasSameWords = (one: Words, other: Words) =>
  one.msgText === other.msgText && one.content?.id === other.content?.id
