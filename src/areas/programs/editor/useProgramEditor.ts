import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { DayTask, Program, ProgramContent } from '@/both/contract/programs'
import { copy, freeze } from '@/both/frozen'
import { randomId } from '@/both/ids'
import { addWeek, changeDay, copyWeek, deleteWeek, tasksByDay } from '@/both/programWeeks'
import { areTooMuch } from '@/both/sizes'
import { Programs } from '@/collections'
import { t } from '@/i18n'
import type { Writing } from '@/kit/drafts'
import { showFirstError, useAutosave, useFaults } from '@/kit/forms'
import type { ProgramDraft, ProgramInfo } from './drafts'
import { withFollowing, type Weeks } from './movingTasks'

/** A new program begins by looking where the client stands. */
const firstWeek = (): Weeks => {
  const first = [
    { type: 'bodyStats', title: t('library.nutrition.programs.METRICS') },
    { type: 'bodyPhoto', title: t('library.nutrition.programs.PROGRESSPHOTO') },
  ] as const
  return addWeek<DayTask>([], [first.map(task => ({ ...task, id: randomId(), updatedAt: new Date() }))])
}

export const contentOf = ({ name, description, program, nextProgram }: Program | ProgramContent) => {
  const weeks = program?.weeks ?? []
  const content = { name, description, weeksCounter: weeks.length, program: { weeks } }
  return (nextProgram ? { ...content, nextProgram } : content) as ProgramContent
}

const archiveDaysIn = (weeks: Weeks) => {
  const task = tasksByDay(weeks)
    .flat()
    .find(({ type }) => type === 'archiveClient')
  return task?.type === 'archiveClient' ? task.days : undefined
}

const infoOf = (content?: ProgramContent): ProgramInfo => {
  const { nextProgramId: programId, daysBefore = 1 } = content?.nextProgram ?? {}
  const days = content && archiveDaysIn(content.program.weeks)
  return {
    name: content?.name ?? '',
    description: content?.description ?? '',
    next: { isOn: !!programId, programId, daysBefore },
    archive: { isOn: days !== undefined, days: days ?? '' },
  }
}

const faultsOf = ({ name, description, next, archive }: ProgramInfo) => ({
  name: !name.trim() && t('library.nutrition.programs.COMPLETENAME'),
  description: !description.trim() && t('library.nutrition.programs.COMPLETEDESCRIPTION'),
  next:
    next.isOn &&
    (next.programId
      ? !Programs.findOne(next.programId) && t('refusals.NEXTPROGRAMGONE')
      : t('library.nutrition.programs.NOTSAY')),
  archive:
    archive.isOn && !/^\d{1,4}$/.test(archive.days) && t('library.nutrition.programs.NOTSAYNUMBERDAYS'),
})

/**
 * What the editor holds of a program. Every change is kept on this device until it is saved; whoever opens the same
 * program again goes on there.
 */
export const useProgramEditor = (programId: string, writing: Writing<ProgramDraft>, stored?: Program) => {
  const draft = writing.left
  /** What the edit began with. */
  const start = shallowRef(draft?.start ?? (stored && contentOf(stored)))
  const info = reactive<ProgramInfo>(copy(draft?.info ?? infoOf(start.value)))
  const weeks = shallowRef<Weeks>(draft?.weeks ?? start.value?.program.weeks ?? freeze(firstWeek()))
  const isChanged = ref(!!draft)

  const note = () => (isChanged.value = true)
  const keep = () =>
    isChanged.value &&
    writing.keep({ place: programId, info: copy(info), weeks: weeks.value, start: start.value })
  const followingOf = ({ next, archive }: ProgramInfo) => ({
    next:
      next.isOn && next.programId
        ? { name: Programs.findOne(next.programId)?.name, daysBefore: next.daysBefore }
        : undefined,
    archive: archive.isOn && /^\d{1,4}$/.test(archive.days) ? { days: archive.days } : undefined,
  })
  const setWeeks = (changed: Weeks) => {
    weeks.value = freeze(withFollowing(changed, followingOf(info)))
    note()
  }
  watch(() => copy(info), note)
  // After it: only what is known to be changed is kept.
  useAutosave(() => [info, weeks.value], keep)
  watch([() => copy(info.next), () => copy(info.archive)], () => setWeeks(weeks.value))

  const hasFaults = useFaults()
  const triedToSave = ref(false)
  const weeksFault = computed(() => areTooMuch(weeks.value) && t('library.nutrition.programs.TOOBIG'))
  const faults = computed(() => ({ ...faultsOf(info), weeks: weeksFault.value }))

  const take = (content: ProgramContent) => {
    Object.assign(info, infoOf(content))
    weeks.value = freeze(withFollowing(content.program.weeks, followingOf(info)))
  }

  return reactive({
    info,
    weeks,
    isChanged,
    start,
    /** It goes on where somebody has left off without saving. */
    isResumed: !!draft,
    errors: computed((): Partial<typeof faults.value> =>
      triedToSave.value ? faults.value : { weeks: weeksFault.value },
    ),
    isValid: () => {
      triedToSave.value = true
      const isRight = !hasFaults() && !Object.values(faults.value).some(Boolean)
      if (!isRight) void showFirstError()
      return isRight
    },
    content: (): ProgramContent => {
      const { name, description, next } = info
      const nextProgram = {
        nextProgramId: next.programId!,
        startDate: 'daysBeforeProg' as const,
        daysBefore: next.daysBefore,
      }
      return contentOf({
        ...{ name: name.trim(), description: description.trim(), weeksCounter: weeks.value.length },
        program: { weeks: weeks.value },
        ...(next.isOn && { nextProgram }),
      })
    },
    /** After others have changed the same: what is stored now, and both versions joined. */
    rebase(now: ProgramContent, joined: ProgramContent) {
      start.value = now
      take(joined)
    },
    /** Saves for its draft. */
    call: ((method, ...args) => {
      keep()
      return writing.call(method, ...args)
    }) as typeof writing.call,
    /** It is saved, or there is nothing left to save. */
    end: () => writing.end(),
    /** Lets it begin anew. */
    giveUp() {
      isChanged.value = false
      writing.keep()
    },

    addWeek: () => setWeeks(addWeek(weeks.value)),
    copyWeek: (index: number) =>
      setWeeks(copyWeek(weeks.value, index, task => ({ ...task, id: randomId(), updatedAt: new Date() }))),
    deleteWeek: (index: number) => setWeeks(deleteWeek(weeks.value, index)),
    addTasks: (day: number, added: DayTask[]) =>
      setWeeks(changeDay(weeks.value, day, tasks => [...tasks, ...added])),
    /** In the place of the one with the same id; one that is gone meanwhile is put at the end. */
    putTask: (day: number, task: DayTask) =>
      setWeeks(
        changeDay(weeks.value, day, tasks =>
          tasks.some(({ id }) => id === task.id)
            ? tasks.map(each => (each.id === task.id ? task : each))
            : [...tasks, task],
        ),
      ),
    removeTask(day: number, task: DayTask) {
      if (task.type === 'archiveClient') info.archive = { isOn: false, days: '' }
      setWeeks(changeDay(weeks.value, day, tasks => tasks.filter(each => each !== task)))
    },
  })
}
export type ProgramEditor = ReturnType<typeof useProgramEditor>
