import type { PlanTask } from '@/both/contract/nutritionPrograms'
import type { ProgramWeek } from '@/both/programWeeks'
import { draftsOf, type FormDraft } from '@/kit/drafts'

export interface ProgramValues {
  name: string
  description: string
  weeks: ProgramWeek<PlanTask>[]
}

/** The unsaved changes of a program. Their `place` is the program's id, or "new". */
export type ProgramDraft = FormDraft<string, ProgramValues>
export const programDrafts = draftsOf<ProgramDraft>('autoSaveNutriProgram-')
