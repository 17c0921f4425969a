import type { ProgramContent } from '@/both/contract/programs'
import { draftsOf } from '@/kit/drafts'
import type { Weeks } from './movingTasks'

/** What stands beside the weeks. */
export interface ProgramInfo {
  name: string
  description: string
  next: { isOn: boolean; programId?: string; daysBefore: number }
  archive: { isOn: boolean; days: string }
}

export interface ProgramDraft {
  /** The program's id, or "new". */
  readonly place: string
  readonly info: ProgramInfo
  readonly weeks: Weeks
  /** What the edit began with. */
  readonly start?: ProgramContent
}

export const programDrafts = draftsOf<ProgramDraft>('autoSaveWholeProgram-')
