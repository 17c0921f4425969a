import { shallowRef } from 'vue'
import type { DayTask, Program } from '@/both/contract/programs'
import type { WorkoutCopy } from '@/both/contract/workouts'
import type { Day } from '@/core/helpers/days'
import { go } from '@/core/routing'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    clientProgramModal: true
    newTaskModalProgam: true
    viewProgramCompleteModal: true
    viewAsignmentModalGroups: true
  }
}

export const programOfClient = shallowRef({ clientId: '', assignmentId: '' })
/**
 * Opens the dialog about a program on a client's calendar. `assignmentId` is the `idClientProgram` of the program in
 * the client's list `programs`.
 */
export const openProgramOfClient = (clientId: string, assignmentId: string) => {
  programOfClient.value = { clientId, assignmentId }
  void openStandaloneDialog('clientProgramModal', () => import('./clientProgramModal.vue'))
}

interface EditedTask {
  /** "new" for a program that is not stored yet. */
  programId: string
  /** The index of the day in the whole program, so the second week begins with 7. */
  day: number
  /** The task to change. Undefined to add a new task. */
  task?: DayTask
  /** Adds the tasks to the day, or replaces the changed task. Without this function, the dialog is read-only. */
  save?: (tasks: DayTask[]) => unknown
  /** Opens the workout editor for this day, with a copy of a library workout or with a new workout. */
  editWorkout?: (workout?: WorkoutCopy) => unknown
}
export const editedTask = shallowRef<EditedTask>()
export const openDayTask = (task: EditedTask) => {
  editedTask.value = task
  void openStandaloneDialog('newTaskModalProgam', () => import('./editor/dayTaskModal.vue'))
}

export interface ViewedProgram {
  programId: string
  /** The first day of the program in the calendar. If undefined, the dialog shows weeks instead of dates. */
  start?: Day
  /** For clients: the id of the program in the client's list of programs. */
  assignmentId?: string
}
export const viewedPrograms = shallowRef<readonly ViewedProgram[]>([])
/** Opens the dialog that shows all days of a program. For several programs, each day shows the tasks of all programs. */
export const openProgramView = (...programs: readonly ViewedProgram[]) => {
  viewedPrograms.value = programs
  void openStandaloneDialog('viewProgramCompleteModal', () => import('./viewer/viewProgramCompleteModal.vue'))
}

export const programForGroups = shallowRef<Pick<Program, '_id' | 'name'>>()
/** Opens the dialog that assigns a library program to groups. */
export const openGroupAssignment = (program: Pick<Program, '_id' | 'name'>) => {
  programForGroups.value = program
  void openStandaloneDialog('viewAsignmentModalGroups', () => import('./viewAsignmentModalGroups.vue'))
}

/** Opens a collaborator's program that waits for approval. */
export const openProgramToApprove = (programId: string) =>
  go('libraryProgramsView', { programId }, { validates: 'true' })
