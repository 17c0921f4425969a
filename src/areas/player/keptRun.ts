/**
 * Keeps a workout that is being recorded, and the fields of its result form, on this device until the server has stored
 * the result. Neither a reload nor a locked phone loses them. All keys contain the id of the event, or of the group's
 * post if the event does not exist yet.
 */
import type { KeptFile } from '@/core/outbox'
import type { Waiting } from '@/core/outbox/waiting'
import { sessionKeys } from '@/core/session'
import type { Recording } from './recording'

interface TypedTime {
  readonly hours: string
  readonly minutes: string
  readonly seconds: string
}

/**
 * The fields of a result that the user has changed. All other values come from the stored event and from the workout's
 * start time.
 */
export interface ResultDraft {
  readonly comments?: string
  readonly rpe?: string
  /** Only for cardio. */
  readonly distance?: string
  readonly calories?: string
  readonly time?: TypedTime
  readonly share?: 'all' | 'none'
  readonly photo?: KeptFile
}

const onDevice = { keep: 'account', everywhere: true, isWork: true } as const

// Each event has one key of each kind. They are cleared when the server has the result.
const recordings = sessionKeys<Recording>('autosave-cal-workout-exercises-', onDevice)
const markers = sessionKeys<{ startDate: Date }>('autosaveWorkout-', onDevice)
const drafts = sessionKeys<ResultDraft>('autosave-cal-workout-result-', onDevice)
/** The stored items at the time of the user's first change. They show which values others have changed since. */
const beginnings = sessionKeys<Recording>('autosave-cal-workout-before-', onDevice)
/** Counts the user's changes. This shows whether a result was changed after it was sent. */
const changes = sessionKeys<number>('autosave-cal-workout-changes-', onDevice)
const countChange = (eventId: string) => changes(eventId).set((changes(eventId).value ?? 0) + 1)

/** The values recorded on this device that the server does not have yet. Undefined if nothing was changed. */
export const keptRecording = (eventId: string) => recordings(eventId).value
export const keepRecording = (eventId: string, recording: Recording) => {
  recordings(eventId).set(recording)
  countChange(eventId)
}

export const beginningOf = (eventId: string) => beginnings(eventId).value
export const keepBeginning = (eventId: string, stored: Recording) => beginnings(eventId).set(stored)

/** Returns when the running workout was started on this device, or undefined if it is not running. */
export const startOfRun = (eventId: string) => markers(eventId).value?.startDate
/** Stores the start time. A workout that is continued keeps its first one. */
export const markRun = (eventId: string) => {
  if (!startOfRun(eventId)) markers(eventId).set({ startDate: new Date() })
}

export const keptDraft = (eventId: string): ResultDraft => drafts(eventId).value ?? {}
export const keepDraft = (eventId: string, changed: ResultDraft) => {
  drafts(eventId).set({ ...keptDraft(eventId), ...changed })
  countChange(eventId)
}
/** Returns whether this device has unsaved input for the event. */
export const hasNotes = (eventId: string) =>
  !!keptRecording(eventId) || !!Object.keys(keptDraft(eventId)).length

/** Returns only the values that the user has not changed in the form. */
export const unchangedValues = <Values extends object>(eventId: string, values: Values) => {
  const filledIn = Object.entries(keptDraft(eventId)).filter(([, value]) => value !== undefined)
  const names = new Set(filledIn.map(([name]) => name))
  return Object.fromEntries(Object.entries(values).filter(([name]) => !names.has(name))) as Partial<Values>
}

const keysOf = (eventId: string) =>
  [recordings, beginnings, markers, drafts, changes].map(keys => keys(eventId))
/**
 * Tells the outbox which keys hold the result, and which one counts its changes. Once the server has the result, the
 * outbox clears them, unless the user has changed something since.
 */
export const outboxKeysOfRun = (eventId: string) => ({
  holds: keysOf(eventId).map(({ name }) => name),
  countedBy: changes(eventId).name,
})
/** Returns whether the user has changed nothing since this result was sent. */
export const isUnchanged = (eventId: string, { edits }: Pick<Waiting, 'edits'>) =>
  !!edits && edits.count === changes(eventId).value
export const forgetRun = (eventId: string) => {
  for (const key of keysOf(eventId)) key.clear()
}
