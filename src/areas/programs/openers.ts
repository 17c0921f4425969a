import { shallowRef } from 'vue'
import type { DayTask, Program } from '@/both/contract/programs'
import type { WorkoutCopy } from '@/both/contract/workouts'
import type { Day } from '@/core/helpers/days'
import { go } from '@/core/routing'
import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    clientProgramModal: true
    newTaskModalProgam: true
    viewProgramCompleteModal: true
    viewAsignmentModalGroups: true
  }
}

export const programOfClient = shallowRef({ clientId: '', assignmentId: '' })
/** One of the programs that stand on a client's calendar. */
export const openProgramOfClient = (clientId: string, assignmentId: string) => {
  programOfClient.value = { clientId, assignmentId }
  void openBeside('clientProgramModal', () => import('./clientProgramModal.vue'))
}

interface EditedTask {
  /** "new" for one that is not stored yet. */
  programId: string
  /** Counted from 0. */
  day: number
  /** One that stands there already. */
  task?: DayTask
  /** Puts on the day what was chosen; without it the task is only shown. */
  save?: (tasks: DayTask[]) => unknown
  /** Opens the workout editor for this day, with a workout of the library or with a new one. */
  editWorkout?: (workout?: WorkoutCopy) => unknown
}
export const editedTask = shallowRef<EditedTask>()
export const openDayTask = (task: EditedTask) => {
  editedTask.value = task
  void openBeside('newTaskModalProgam', () => import('./editor/dayTaskModal.vue'))
}

export interface ViewedProgram {
  programId: string
  /** Its first day on the calendar; without one it is read by its weeks. */
  start?: Day
  /** For clients: which of their own programs it is. */
  assignmentId?: string
}
export const viewedPrograms = shallowRef<readonly ViewedProgram[]>([])
/** Shows a whole program, day by day; of several, what all of them ask for on each day. */
export const openProgramView = (...programs: readonly ViewedProgram[]) => {
  viewedPrograms.value = programs
  void openBeside('viewProgramCompleteModal', () => import('./viewer/viewProgramCompleteModal.vue'))
}

export const programForGroups = shallowRef<Pick<Program, '_id' | 'name'>>()
/** Gives a program of the library to groups. */
export const openGroupAssignment = (program: Pick<Program, '_id' | 'name'>) => {
  programForGroups.value = program
  void openBeside('viewAsignmentModalGroups', () => import('./viewAsignmentModalGroups.vue'))
}

/** For the owner: a program that a collaborator has handed in. */
export const openProgramToValidate = (programId: string) =>
  go('libraryProgramsView', { programId }, { validates: 'true' })
