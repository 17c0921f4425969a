import type { ProgramContent } from '@/both/contract/programs'
import { sessionKey, sessionKeys } from '@/core/session'
import type { Weeks } from './movingTasks'

/** What stands beside the weeks. */
export interface ProgramInfo {
  name: string
  description: string
  next: { isOn: boolean; programId?: string; daysBefore: number }
  archive: { isOn: boolean; days: string }
}

interface DraftInfo extends ProgramInfo {
  /** Which of several was left last. */
  changedAt: Date
}

// The weeks may be long: they are stored only when they have changed, and not with every letter of the name.
const infos = sessionKey<Readonly<Record<string, DraftInfo>>>('autoSaveProgramInfo', {
  keep: 'account',
  default: {},
})
const weeksOf = sessionKeys<Weeks>('autoSaveProgram-', { keep: 'account' })
const startOf = sessionKeys<ProgramContent>('autoSaveProgramStart-', { keep: 'account' })

/** What is not saved yet of each program, and of a new one under "new". */
export const draftOf = (programId: string) => {
  const [info, weeks] = [infos.value[programId], weeksOf(programId).value]
  return info && weeks && { info, weeks, start: startOf(programId).value }
}

export const keepDraft = (programId: string, info: ProgramInfo, weeks: Weeks, start?: ProgramContent) => {
  infos.set({ ...infos.value, [programId]: { ...info, changedAt: new Date() } })
  weeksOf(programId).set(weeks)
  startOf(programId).set(start)
}

export const forgetDraft = (programId: string) => {
  const { [programId]: _, ...others } = infos.value
  infos.set(others)
  weeksOf(programId).clear()
  startOf(programId).clear()
}

/** The program that was left last, with the name that it had then. */
export const lastDraft = () => {
  const [last] = Object.entries(infos.value).sort(
    ([, one], [, other]) => other.changedAt.getTime() - one.changedAt.getTime(),
  )
  return last && { programId: last[0], name: last[1].name }
}
