import type { PlanTask } from '@/both/contract/nutritionPrograms'
import type { ProgramWeek } from '@/both/programWeeks'
import { draftsOf } from '@/kit/drafts'

export interface ProgramValues {
  name: string
  description: string
  weeks: ProgramWeek<PlanTask>[]
}

export interface ProgramDraft {
  /** The program's id, or "new". */
  readonly place: string
  /** What the edit began with. */
  readonly start: ProgramValues
  readonly values: ProgramValues
}

export const programDrafts = draftsOf<ProgramDraft>('autoSaveNutriProgram-')
