import type { PlanTask } from '@/both/contract/nutritionPrograms'
import type { ProgramWeek } from '@/both/programWeeks'
import { sessionKey } from '@/core/session'

export interface ProgramValues {
  name: string
  description: string
  weeks: ProgramWeek<PlanTask>[]
}

interface Draft {
  /** What the edit began with. */
  readonly start: ProgramValues
  readonly values: ProgramValues
}

/** What is not saved yet survives a reload, by the program's id, or "new". What was changed last stands last. */
const drafts = sessionKey<Readonly<Record<string, Draft>>>('currentProgramNutrition', {
  keep: 'account',
  default: {},
})
const draftsBeside = (programId: string) =>
  Object.fromEntries(Object.entries(drafts.value).filter(([id]) => id !== programId))

export const draftOf = (programId: string): Draft | undefined => drafts.value[programId]
export const keepDraft = (programId: string, draft: Draft) =>
  drafts.set({ ...draftsBeside(programId), [programId]: draft })
export const forgetDraft = (programId: string) => drafts.set(draftsBeside(programId))
export const lastDraft = () => {
  const [programId, draft] = Object.entries(drafts.value).at(-1) ?? []
  return programId && draft ? { programId, name: draft.values.name } : undefined
}
