import type { PlanTask } from '@/both/contract/nutritionPrograms'
import type { ProgramWeek } from '@/both/programWeeks'
import { draftsOf, type FormDraft } from '@/kit/drafts'

export interface ProgramValues {
  name: string
  description: string
  weeks: ProgramWeek<PlanTask>[]
}

/** The unsaved changes of a program. `place` is the id of the program, or "new". */
export type ProgramDraft = FormDraft<string, ProgramValues>
export const programDrafts = draftsOf<ProgramDraft>('autoSaveNutriProgram-')
