import { toRaw, watch } from 'vue'
import type { DayTask } from '@/both/contract/programs'
import { copy, freeze } from '@/both/frozen'
import { randomId } from '@/both/ids'
import { addWeek, changeDay, copyWeek, deleteWeek } from '@/both/programWeeks'
import { Programs } from '@/collections'
import { putTask, moveEndTasks, type EndTaskSettings, type Weeks } from './endTasks'
import type { ProgramInfo, ProgramValues } from './values'

const endTaskSettingsOf = ({ next, archive }: ProgramInfo): EndTaskSettings => ({
  next:
    next.isOn && next.programId
      ? { name: Programs.findOne(next.programId)?.name, daysBefore: next.daysBefore }
      : undefined,
  archive: archive.isOn && /^\d{1,4}$/.test(archive.days) ? { days: archive.days } : undefined,
})

/**
 * Returns the functions with which the editor changes the weeks of a program. Each function also moves the tasks that
 * must stay at the end of the program (`moveEndTasks`).
 */
export const useWeeks = (form: { values: ProgramValues; readonly dirty: boolean }) => {
  const change = (edit: (weeks: Weeks) => Weeks) => {
    const { values } = form
    values.weeks = freeze(moveEndTasks(edit(toRaw(values.weeks)), endTaskSettingsOf(values)))
  }
  watch(
    () => copy([form.values.next, form.values.archive]),
    () => form.dirty && change(weeks => weeks),
  )

  return {
    addWeek: () => change(addWeek),
    copyWeek: (index: number) =>
      change(weeks => copyWeek(weeks, index, task => ({ ...task, id: randomId(), updatedAt: new Date() }))),
    deleteWeek: (index: number) => change(weeks => deleteWeek(weeks, index)),
    addTasks: (day: number, added: DayTask[]) =>
      change(weeks => changeDay(weeks, day, tasks => [...tasks, ...added])),
    putTask: (day: number, task: DayTask) => change(weeks => putTask(weeks, day, task)),
    removeTask(day: number, task: DayTask) {
      if (task.type === 'archiveClient') form.values.archive = { isOn: false, days: '' }
      change(weeks => changeDay(weeks, day, tasks => tasks.filter(each => each !== toRaw(task))))
    },
  }
}
