import type { DayTask, Program, ProgramContent } from '@/both/contract/programs'
import { randomId } from '@/both/ids'
import { addWeek, tasksByDay } from '@/both/programWeeks'
import { isProgramTooLarge } from '@/both/sizes'
import { t } from '@/i18n'
import type { Weeks } from './endTasks'

/** The settings of a program, without its weeks. */
export interface ProgramInfo {
  name: string
  description: string
  next: { isOn: boolean; programId?: string; daysBefore: number }
  archive: { isOn: boolean; days: string }
}
export interface ProgramValues extends ProgramInfo {
  weeks: Weeks
}

/** A new program starts by asking the client for measurements and photos. */
const firstWeek = (): Weeks => {
  const first = [
    { type: 'bodyStats', title: t('library.nutrition.programs.METRICS') },
    { type: 'bodyPhoto', title: t('library.nutrition.programs.PROGRESSPHOTO') },
  ] as const
  return addWeek<DayTask>([], [first.map(task => ({ ...task, id: randomId(), updatedAt: new Date() }))])
}

const archiveDaysIn = (weeks: Weeks) => {
  const task = tasksByDay(weeks)
    .flat()
    .find(({ type }) => type === 'archiveClient')
  return task?.type === 'archiveClient' ? task.days : undefined
}

export const valuesOf = (stored?: Program | ProgramContent): ProgramValues => {
  const { nextProgramId: programId, daysBefore = 1 } = stored?.nextProgram ?? {}
  const weeks = stored ? (stored.program?.weeks ?? []) : firstWeek()
  const days = archiveDaysIn(weeks)
  return {
    name: stored?.name ?? '',
    description: stored?.description ?? '',
    next: { isOn: !!programId, programId, daysBefore },
    archive: { isOn: days !== undefined, days: days ?? '' },
    weeks,
  }
}

export const toContent = ({ name, description, next, weeks }: ProgramValues): ProgramContent => ({
  name: name.trim(),
  description: description.trim(),
  weeksCounter: weeks.length,
  program: { weeks },
  ...(next.isOn && {
    nextProgram: {
      nextProgramId: next.programId!,
      startDate: 'daysBeforeProg',
      daysBefore: next.daysBefore,
    },
  }),
})

export const validateProgram = ({ name, description, next, archive, weeks }: ProgramValues) => ({
  name: !name.trim() && t('library.nutrition.programs.COMPLETENAME'),
  description: !description.trim() && t('library.nutrition.programs.COMPLETEDESCRIPTION'),
  next: next.isOn && !next.programId && t('library.nutrition.programs.NOTSAY'),
  archive:
    archive.isOn && !/^\d{1,4}$/.test(archive.days) && t('library.nutrition.programs.NOTSAYNUMBERDAYS'),
  weeks: isProgramTooLarge(weeks) && t('library.nutrition.programs.TOOBIG'),
})
