import { computed, type Ref } from 'vue'
import type { DayTask } from '@/both/contract/programs'
import { tasksByDay } from '@/both/programWeeks'
import { CalEvents, Programs } from '@/collections'
import { subscribe } from '@/core/connection'
import { startOfDay } from '@/core/helpers/days'
import { client, role } from '@/core/whoAmI'
import type { ViewedProgram } from '../openers'
import { programDays } from '../programDays'
import { mergePrograms } from './days'
import { tasksOnCalendar } from './calendarTasks'

/** Tasks that clients do not see in their program: messages, forms, and tasks that concern only the trainer. */
const NOT_FOR_CLIENTS: DayTask['type'][] = ['programMsg', 'programForm', 'nextProgramStart', 'archiveClient']

/**
 * Loads the programs for the dialog: a program from the library, a client's own program as it is in the calendar, or
 * all programs of a group.
 */
export const useViewedProgram = (opened: Ref<readonly ViewedProgram[]>, isOpen: Ref<boolean>) => {
  const own = computed(() => {
    const assignmentId = opened.value[0]?.assignmentId
    return client.value?.programs?.find(({ idClientProgram }) => idClientProgram === assignmentId)
  })
  const onCalendar = subscribe('calEventsScheduleClient', () => {
    if (!isOpen.value || !own.value) return undefined
    const { start, end } = programDays(own.value)
    return ['', startOfDay(start), startOfDay(end)]
  })
  const stored = subscribe('getProgram', () => {
    const ids = opened.value.map(({ programId }) => programId)
    return isOpen.value && !own.value && ids.length ? [[...new Set(ids)]] : undefined
  })

  const programs = computed(() =>
    own.value
      ? []
      : opened.value.flatMap(({ programId, start }) => {
          const program = Programs.findOne(programId)
          return program ? { program, start, days: tasksByDay(program.program?.weeks ?? []) } : []
        }),
  )
  const merged = computed(() => mergePrograms(programs.value))
  const days = computed(() => {
    if (own.value) return tasksOnCalendar(onCalendar.find(CalEvents), own.value)
    if (role.value !== 'client') return merged.value.days
    return merged.value.days.map(ofDay => ofDay.filter(({ type }) => !NOT_FOR_CLIENTS.includes(type)))
  })
  const names = computed(() => [...new Set(programs.value.map(({ program }) => program.name))])
  return {
    subscription: computed(() => (own.value ? onCalendar : stored)),
    isGone: computed(() => !own.value && !programs.value.length),
    /** True for a program in the client's own calendar, which has real dates and appointments. */
    isOnCalendar: computed(() => !!own.value),
    name: computed(() => own.value?.name ?? names.value.join(' + ')),
    description: computed(() =>
      role.value === 'client' || programs.value.length > 1
        ? undefined
        : programs.value[0]?.program.description,
    ),
    days,
    /** The first day of the program in the calendar. Undefined for a program without dates. */
    start: computed(() => {
      const starts = opened.value.flatMap(({ start }) => start ?? [])
      return merged.value.start ?? starts.sort()[0]
    }),
  }
}
