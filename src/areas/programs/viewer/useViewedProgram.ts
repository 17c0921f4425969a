import { computed, type Ref } from 'vue'
import type { DayTask } from '@/both/contract/programs'
import { tasksByDay } from '@/both/programWeeks'
import { CalEvents, Programs } from '@/collections'
import { subscribe } from '@/core/connection'
import { startOfDay } from '@/core/helpers/days'
import { client, role } from '@/core/whoAmI'
import type { ViewedProgram } from '../openers'
import { programDays } from '../programDays'
import { tasksOnCalendar } from './onCalendar'

/** What comes to clients in its time, or is a matter of their trainers. */
const NOT_FOR_CLIENTS: DayTask['type'][] = ['programMsg', 'programForm', 'nextProgramStart', 'archiveClient']

/** The program that is read: that of the library, or a client's own as it stands on the calendar. */
export const useViewedProgram = (opened: Ref<ViewedProgram | undefined>, isOpen: Ref<boolean>) => {
  const own = computed(() => {
    const assignmentId = opened.value?.assignmentId
    return client.value?.programs?.find(({ idClientProgram }) => idClientProgram === assignmentId)
  })
  const onCalendar = subscribe('calEventsScheduleClient', () => {
    if (!isOpen.value || !own.value) return undefined
    const { start, end } = programDays(own.value)
    return ['', startOfDay(start), startOfDay(end)]
  })
  const stored = computed(() => (own.value ? undefined : opened.value?.programId))
  const ofTeam = subscribe('programById', () =>
    isOpen.value && stored.value && role.value !== 'client' ? [{ programId: stored.value }] : undefined,
  )
  const ofClient = subscribe('getProgram', () =>
    isOpen.value && stored.value && role.value === 'client' ? [stored.value] : undefined,
  )

  const program = computed(() => (stored.value ? Programs.findOne(stored.value) : undefined))
  const days = computed(() => {
    if (own.value) return tasksOnCalendar(onCalendar.find(CalEvents), own.value)
    const tasks = tasksByDay(program.value?.program?.weeks ?? [])
    if (role.value !== 'client') return tasks
    return tasks.map(ofDay => ofDay.filter(({ type }) => !NOT_FOR_CLIENTS.includes(type)))
  })
  return {
    subscription: computed(() => {
      if (own.value) return onCalendar
      return role.value === 'client' ? ofClient : ofTeam
    }),
    isGone: computed(() => !own.value && !program.value),
    name: computed(() => own.value?.name ?? program.value?.name ?? ''),
    description: computed(() => (role.value === 'client' ? undefined : program.value?.description)),
    days,
  }
}
