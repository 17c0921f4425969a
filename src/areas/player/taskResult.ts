import { computed } from 'vue'
import type { CalEvent } from '@/both/contract/calEvents'
import { isSame } from '@/both/sameness'
import type { Call } from '@/core/outbox/waiting'
import { changeResultDraft, resultDraftOf, unchangedValues } from './runStorage'
import { toTimeTexts } from './recording'

/** The result of cardio, a video, a session or an activity. Numbers are texts, exactly as the user typed them. */
export interface TaskResult {
  distance: string
  calories: string
  time: { readonly hours: string; readonly minutes: string; readonly seconds: string }
  comments: string
  /** From 1 to 10. Undefined until the user chooses. */
  rpe?: string
}

export const resultOf = (stored: CalEvent['resultCardio']): TaskResult => {
  const { target = {}, comments = '', rpe } = stored ?? {}
  return {
    distance: String(target.distance ?? ''),
    calories: String(target.calories ?? ''),
    time: toTimeTexts(target.time),
    comments,
    rpe: rpe === undefined ? undefined : String(rpe),
  }
}

const toStoredResult = ({ comments, rpe, ...target }: Partial<TaskResult>) => ({ target, comments, rpe })

/**
 * Returns the server call that saves a result. `start` tells the server which values the user has not changed, so that
 * newer values from other users are kept. `draftId` is the id under which this device keeps the user's input.
 */
export const createResultCall = (
  draftId: string,
  eventId: string,
  result: TaskResult,
  shareWithGroup?: boolean,
  groupId?: string,
) => {
  const start = {
    resultCardio: toStoredResult(unchangedValues(draftId, result)),
    shareWithGroup: resultDraftOf(draftId).share ? undefined : shareWithGroup,
    groupId,
  }
  return { name: 'setResults', args: [eventId, toStoredResult(result), shareWithGroup, start] } satisfies Call
}

/** Returns the stored result with the user's changes. Setting the value keeps the changes on this device. */
export const useTaskResult = (draftId: string, event: () => Pick<CalEvent, 'resultCardio'> | undefined) => {
  const result = computed<TaskResult>({
    get: () => {
      const { distance, calories, time, comments, rpe } = resultDraftOf(draftId)
      const typed = Object.entries({ distance, calories, time, comments, rpe })
      const changes = Object.fromEntries(typed.filter(([, value]) => value !== undefined))
      return { ...resultOf(event()?.resultCardio), ...changes }
    },
    set(edited) {
      const before = new Map(Object.entries(result.value))
      const changed = Object.entries(edited).filter(([name, value]) => !isSame(value, before.get(name)))
      changeResultDraft(draftId, Object.fromEntries(changed))
    },
  })
  return result
}
