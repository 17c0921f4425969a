/**
 * Keeps a workout that is being recorded, and the fields of its result form, on this device until the server has stored
 * the result. This data survives a reload.
 *
 * `eventId` is the id of the event. If a client trains a workout from a group's post before the event exists, `eventId`
 * is the id of the post.
 */
import { CalEvents } from '@/collections'
import type { DeviceFile } from '@/core/outbox'
import type { Waiting } from '@/core/outbox/waiting'
import { sessionKeys, type SessionKey } from '@/core/session'
import type { Recording } from './recording'
import { isResultWaiting } from './resultInOutbox'

interface TypedTime {
  readonly hours: string
  readonly minutes: string
  readonly seconds: string
}

/**
 * The fields of the result form that the user has changed. The form fills in the other fields from the stored event and
 * from the start time of the workout.
 */
export interface ResultDraft {
  readonly comments?: string
  readonly rpe?: string
  /** Only for cardio. */
  readonly distance?: string
  readonly calories?: string
  readonly time?: TypedTime
  readonly share?: 'all' | 'none'
  /** Only in drafts that an older version of the application has stored. */
  readonly photo?: DeviceFile
}

const onDevice = { keep: 'account', everywhere: true, isWork: true } as const

// Session keys with a separate value for each event.
const recordings = sessionKeys<Recording>('autosave-cal-workout-exercises-', onDevice)
const startTimes = sessionKeys<{ startDate: Date }>('autosaveWorkout-', onDevice)
const drafts = sessionKeys<ResultDraft>('autosave-cal-workout-result-', onDevice)
/** Stored apart from `drafts`, so that the browser does not store the whole photo again with every typed letter. */
const photos = sessionKeys<DeviceFile>('autosave-cal-workout-photo-', onDevice)
/** The items as they were on the server before the user's first change. Needed to find changes by other users. */
const itemsBefore = sessionKeys<Recording>('autosave-cal-workout-before-', onDevice)
/**
 * The number of changes by the user. If the number has grown since the result was sent, the result must be sent again.
 */
const changes = sessionKeys<number>('autosave-cal-workout-changes-', onDevice)
const countChange = (eventId: string) => changes(eventId).set((changes(eventId).value ?? 0) + 1)

/** The values recorded on this device that the server does not have yet. Undefined if nothing was changed. */
export const localRecording = (eventId: string) => recordings(eventId).value
export const setLocalRecording = (eventId: string, recording: Recording) => {
  recordings(eventId).set(recording)
  countChange(eventId)
}

export const itemsBeforeFirstChange = (eventId: string) => itemsBefore(eventId).value
export const setItemsBeforeFirstChange = (eventId: string, stored: Recording) =>
  itemsBefore(eventId).set(stored)

/** Returns when the workout was started on this device, or undefined if the workout is not running. */
export const startOfRun = (eventId: string) => startTimes(eventId).value?.startDate
/** Stores that the workout is running. A workout that is running already keeps its start time. */
export const markAsRunning = (eventId: string) => {
  if (!startOfRun(eventId)) startTimes(eventId).set({ startDate: new Date() })
}

export const resultDraftOf = (eventId: string): ResultDraft => drafts(eventId).value ?? {}
export const changeResultDraft = (eventId: string, changed: ResultDraft) => {
  drafts(eventId).set({ ...resultDraftOf(eventId), ...changed })
  countChange(eventId)
}
/** The photo that the user has chosen for the result. */
export const chosenPhoto = (eventId: string) => photos(eventId).value ?? resultDraftOf(eventId).photo
export const setChosenPhoto = (eventId: string, photo?: DeviceFile) => {
  photos(eventId).set(photo)
  changeResultDraft(eventId, { photo: undefined })
}
/** Returns whether this device has unsaved input for the event. */
export const hasNotes = (eventId: string) =>
  !!localRecording(eventId) ||
  !!chosenPhoto(eventId) ||
  Object.values(resultDraftOf(eventId)).some(value => value !== undefined)

/** Returns the `values` that the user has not changed in the result form. */
export const unchangedValues = <Values extends object>(eventId: string, values: Values) => {
  const filledIn = Object.entries(resultDraftOf(eventId)).filter(([, value]) => value !== undefined)
  const names = new Set(filledIn.map(([name]) => name))
  return Object.fromEntries(Object.entries(values).filter(([name]) => !names.has(name))) as Partial<Values>
}

const keysOf = (eventId: string): SessionKey<unknown>[] =>
  [recordings, itemsBefore, startTimes, drafts, photos, changes].map(keys => keys(eventId))
/**
 * Returns the options for the outbox: the keys to clear when the server has the result, and the key that counts the
 * user's changes. If the user has changed something since the result was sent, the outbox clears nothing.
 */
export const outboxKeysOfRun = (eventId: string) => ({
  holds: keysOf(eventId).map(({ name }) => name),
  countedBy: changes(eventId).name,
})
/**
 * Returns whether the user has changed nothing since the result was sent. `edits` is a field of the entry in the
 * outbox.
 */
export const isUnchangedSinceSent = (eventId: string, { edits }: Pick<Waiting, 'edits'>) =>
  !!edits && edits.count === changes(eventId).value
export const deleteRun = (eventId: string) => {
  for (const key of keysOf(eventId)) key.clear()
}

/**
 * If the event belongs to a group's post, moves unsaved input from the post to the event. A client who is offline can
 * begin the task in the post although the task is already on the calendar. Does nothing if the event is completed,
 * because the input would replace the saved result.
 */
export const moveRunFromPost = (eventId: string) => {
  const { calEventCommunityOrigin: postId, completed } = CalEvents.findOne(eventId) ?? {}
  if (!postId || completed || !hasNotes(postId) || hasNotes(eventId) || isResultWaiting(postId)) return
  const typed = keysOf(postId).map(({ value }) => value)
  keysOf(eventId).forEach((key, at) => key.set(typed[at]))
  deleteRun(postId)
}
