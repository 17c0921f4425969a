import { sessionKeys } from '@/core/session'
import type { Recording } from './recording'

// Kept on this device for each event until the result is stored: neither a reload nor a locked phone loses them.
const recordings = sessionKeys<Recording>('autosave-cal-workout-exercises-', { keep: 'account' })
const markers = sessionKeys<{ startDate: Date }>('autosaveWorkout-', { keep: 'account' })

/** What was recorded and is not stored with the server yet. */
export const keptRecording = (eventId: string) => recordings(eventId).value
export const keepRecording = (eventId: string, recording: Recording) => recordings(eventId).set(recording)

/** When the run of an event began that is still under way. */
export const startOfRun = (eventId: string) => markers(eventId).value?.startDate
/** A run that is resumed keeps its first start. */
export const markRun = (eventId: string) => {
  if (!startOfRun(eventId)) markers(eventId).set({ startDate: new Date() })
}

export const forgetRun = (eventId: string) => {
  recordings(eventId).clear()
  markers(eventId).clear()
}
