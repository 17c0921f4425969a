import { computed } from 'vue'
import type { CalEvent } from '@/both/contract/calEvents'
import { keepDraft, keptDraft } from './keptRun'
import { typedTime } from './recording'

/** What somebody reports of cardio, a video, a session or an activity; figures as they were typed. */
export interface TaskResult {
  distance: string
  calories: string
  time: { readonly hours: string; readonly minutes: string; readonly seconds: string }
  comments: string
  /** From 1 to 10; none until it is told. */
  rpe?: string
}

export const resultOf = (stored: CalEvent['resultCardio']): TaskResult => {
  const { target = {}, comments = '', rpe } = stored ?? {}
  return {
    distance: String(target.distance ?? ''),
    calories: String(target.calories ?? ''),
    time: typedTime(target.time),
    comments,
    rpe: rpe === undefined ? undefined : String(rpe),
  }
}

/** As it is stored. */
export const writeResult = ({ comments, rpe, ...target }: TaskResult) => ({ target, comments, rpe })

/** Starts from all that is stored, and is kept on this device until it is stored itself. */
export const useTaskResult = (draftId: string, event: () => CalEvent | undefined) =>
  computed<TaskResult>({
    get: () => {
      const { distance, calories, time, comments, rpe } = keptDraft(draftId)
      const typed = Object.entries({ distance, calories, time, comments, rpe })
      const changes = Object.fromEntries(typed.filter(([, value]) => value !== undefined))
      return { ...resultOf(event()?.resultCardio), ...changes }
    },
    set: result => keepDraft(draftId, result),
  })
