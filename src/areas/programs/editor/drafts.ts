import type { ProgramContent } from '@/both/contract/programs'
import { draftsOf, type FormDraft } from '@/kit/drafts'
import type { Weeks } from './endTasks'
import { valuesOf, type ProgramInfo, type ProgramValues } from './values'

/** The unsaved changes of a program. `place` is the id of the program, or "new". */
export type ProgramDraft = FormDraft<string, ProgramValues>

/** The format of drafts that earlier versions of the application have stored. */
interface OlderDraft {
  readonly place: string
  readonly info: ProgramInfo
  readonly weeks: Weeks
  readonly start?: ProgramContent
}

export const programDrafts = draftsOf<ProgramDraft>('autoSaveWholeProgram-', {
  migrate(draft: ProgramDraft | OlderDraft) {
    if (!('info' in draft)) return draft
    const { place, info, weeks, start } = draft
    return { place, start: valuesOf(start), values: { ...info, weeks } }
  },
})
