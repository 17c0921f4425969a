import type { PlanTask } from '@/both/contract/nutritionPrograms'
import type { ProgramWeek } from '@/both/programWeeks'
import { sessionKey } from '@/core/session'

export interface ProgramValues {
  name: string
  description: string
  weeks: ProgramWeek<PlanTask>[]
}

interface Draft {
  /** "new" for one that is not stored yet. */
  readonly programId: string
  /** What the edit began with. */
  readonly start: ProgramValues
  readonly values: ProgramValues
}

/** What is not saved yet survives a reload. */
const draft = sessionKey<Draft>('currentProgramNutrition', { keep: 'account' })

export const draftOf = (programId: string) => (draft.value?.programId === programId ? draft.value : undefined)
export const keepDraft = (values: Draft) => draft.set(values)
export const forgetDraft = (programId: string) => void (draftOf(programId) && draft.clear())
export const lastDraft = () =>
  draft.value && { programId: draft.value.programId, name: draft.value.values.name }
