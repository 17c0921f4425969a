import type { ProgramContent } from '@/both/contract/programs'
import { draftsOf, type FormDraft } from '@/kit/drafts'
import type { Weeks } from './movingTasks'
import { valuesOf, type ProgramInfo, type ProgramValues } from './values'

/** The unsaved changes of a program. `place` is the id of the program, or "new". */
export type ProgramDraft = FormDraft<string, ProgramValues>

/** The format of drafts that older versions stored. */
interface OlderDraft {
  readonly place: string
  readonly info: ProgramInfo
  readonly weeks: Weeks
  readonly start?: ProgramContent
}

export const programDrafts = draftsOf<ProgramDraft>('autoSaveWholeProgram-', {
  today(kept: ProgramDraft | OlderDraft) {
    if (!('info' in kept)) return kept
    const { place, info, weeks, start } = kept
    return { place, start: valuesOf(start), values: { ...info, weeks } }
  },
})
