import type { KeptFile } from '@/core/outbox'
import type { Waiting } from '@/core/outbox/waiting'
import { sessionKeys } from '@/core/session'
import type { Recording } from './recording'

interface TypedTime {
  readonly hours: string
  readonly minutes: string
  readonly seconds: string
}

/** What was filled in of a result; the rest follows from what was stored, and from the run. */
export interface ResultDraft {
  readonly comments?: string
  readonly rpe?: string
  /** Of cardio. */
  readonly distance?: string
  readonly calories?: string
  readonly time?: TypedTime
  readonly share?: 'all' | 'none'
  readonly photo?: KeptFile
}

const onDevice = { keep: 'account', everywhere: true, isWork: true } as const

// Kept on this device for each event until the result is stored: neither a reload nor a locked phone loses them.
const recordings = sessionKeys<Recording>('autosave-cal-workout-exercises-', onDevice)
const markers = sessionKeys<{ startDate: Date }>('autosaveWorkout-', onDevice)
const drafts = sessionKeys<ResultDraft>('autosave-cal-workout-result-', onDevice)
/** What stood there when the person began to note: others may have noted the same since. */
const beginnings = sessionKeys<Recording>('autosave-cal-workout-before-', onDevice)
/** How often the person has changed something of it. */
const changes = sessionKeys<number>('autosave-cal-workout-changes-', onDevice)
const countChange = (eventId: string) => changes(eventId).set((changes(eventId).value ?? 0) + 1)

/** What was recorded here and is not stored with the server yet; nothing for what was not touched. */
export const keptRecording = (eventId: string) => recordings(eventId).value
export const keepRecording = (eventId: string, recording: Recording) => {
  recordings(eventId).set(recording)
  countChange(eventId)
}

export const beginningOf = (eventId: string) => beginnings(eventId).value
export const keepBeginning = (eventId: string, stored: Recording) => beginnings(eventId).set(stored)

/** When the run of an event began that is still under way. */
export const startOfRun = (eventId: string) => markers(eventId).value?.startDate
/** A run that is resumed keeps its first start. */
export const markRun = (eventId: string) => {
  if (!startOfRun(eventId)) markers(eventId).set({ startDate: new Date() })
}

export const keptDraft = (eventId: string): ResultDraft => drafts(eventId).value ?? {}
export const keepDraft = (eventId: string, changed: ResultDraft) => {
  drafts(eventId).set({ ...keptDraft(eventId), ...changed })
  countChange(eventId)
}
/** Whether something of a result was filled in here that is not stored. */
export const hasNotes = (eventId: string) =>
  !!keptRecording(eventId) || !!Object.keys(keptDraft(eventId)).length

/** Of the values of a result, those that nobody has filled in here. */
export const untouched = <Values extends object>(eventId: string, values: Values) => {
  const filledIn = Object.entries(keptDraft(eventId)).filter(([, value]) => value !== undefined)
  const names = new Set(filledIn.map(([name]) => name))
  return Object.fromEntries(Object.entries(values).filter(([name]) => !names.has(name))) as Partial<Values>
}

const keysOf = (eventId: string) =>
  [recordings, beginnings, markers, drafts, changes].map(keys => keys(eventId))
/** The session keys that hold a run, by their names, and the one of them that counts the changes. */
export const heldRun = (eventId: string) => ({
  holds: keysOf(eventId).map(({ name }) => name),
  countedBy: changes(eventId).name,
})
/** Whether nothing was changed since something with these `edits` was sent. */
export const isUnchanged = (eventId: string, { edits }: Pick<Waiting, 'edits'>) =>
  !!edits && edits.count === changes(eventId).value
export const forgetRun = (eventId: string) => {
  for (const key of keysOf(eventId)) key.clear()
}
