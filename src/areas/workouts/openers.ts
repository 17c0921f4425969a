import { shallowRef } from 'vue'
import type { CalEvent } from '@/both/contract/calEvents'
import type { WorkoutCopy } from '@/both/contract/workouts'
import { plannedAt } from '@/core/helpers/days'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewWorkoutModal: true
    basicworkoutsmodal: true
    changeNameWorkoutModal: true
  }
}

/** A workout on a day of a program. */
export interface WorkoutTask {
  id: string
  type: 'workout'
  title: string
  workout: WorkoutCopy
}

/** A day of a program, counted from 0 over the whole program. `taskId` is set if the task is already on this day. */
export interface ProgramDay {
  programId: string
  day: number
  taskId?: string
}

/** Where the editor loads a workout from, and where the editor saves the workout. */
export type WorkoutPlace =
  | { kind: 'library'; workoutId?: string }
  /** A collaborator's workout that waits for approval. */
  | { kind: 'approval'; workoutId: string }
  /** `date` is the date of the event when the editor was opened. Used only to continue an unsaved workout. */
  | { kind: 'event'; clientId: string; eventId: string; date?: Date }
  /** New events, one for each date. With `workoutId`, the events contain a copy of this library workout. */
  | { kind: 'newEvents'; clientId: string; dates: readonly Date[]; workoutId?: string }
  | ({ kind: 'program'; workout?: WorkoutCopy } & ProgramDay)

interface EditorOptions {
  place: WorkoutPlace
  /** For programs: adds the task to the day, or replaces the task with the id `day.taskId`. */
  putTask?: (task: WorkoutTask, day: ProgramDay) => unknown
  /** Called after saving, to close the dialog from which the editor was opened. */
  saved?: () => unknown
}
export const openedEditor = shallowRef<EditorOptions>()

export const openEditor = (editor: EditorOptions) => {
  openedEditor.value = editor
  void openStandaloneDialog('viewWorkoutModal', () => import('./editor/viewWorkoutModal.vue'))
}

export const openNewWorkout = () => openEditor({ place: { kind: 'library' } })
export const openWorkoutOfLibrary = (workoutId: string) =>
  openEditor({ place: { kind: 'library', workoutId } })
export const openWorkoutToApprove = (workoutId: string) =>
  openEditor({ place: { kind: 'approval', workoutId } })

/** Opens the editor for the workout of an event. When saving, the trainer can also change later events of the client. */
export const openWorkoutOfEvent = (
  { _id, clientId, day, date }: Pick<CalEvent, '_id' | 'clientId' | 'day' | 'date'>,
  saved?: EditorOptions['saved'],
) => openEditor({ place: { kind: 'event', clientId, eventId: _id, date: plannedAt({ day, date }) }, saved })

/**
 * Opens the editor to plan a workout for a client on one or several dates. With `workoutId`, starts with a copy of this
 * library workout.
 */
export const openWorkoutForClient = (plan: {
  clientId: string
  dates: readonly Date[]
  workoutId?: string
}) => openEditor({ place: { kind: 'newEvents', ...plan } })

/**
 * Opens the editor for a day of a program. `workout` is the current workout of the task, or a workout from the library.
 */
export const openWorkoutForProgram = (
  day: ProgramDay & { workout?: WorkoutCopy },
  putTask: EditorOptions['putTask'],
) => openEditor({ place: { kind: 'program', ...day }, putTask })

interface ViewedWorkout {
  workout: WorkoutCopy
  /** Opens the editor. Undefined if the user may not edit the workout. */
  edit?: () => unknown
}
export const viewedWorkout = shallowRef<ViewedWorkout>()
/** Shows a workout as clients will see it in their calendar. */
export const openWorkoutView = (workout: WorkoutCopy, edit?: ViewedWorkout['edit']) => {
  viewedWorkout.value = { workout, edit }
  void openStandaloneDialog('basicworkoutsmodal', () => import('./basicViewWorkoutsModal.vue'))
}

type TrainedWorkout = Pick<CalEvent, '_id' | 'workout'>
export const workoutToSave = shallowRef<TrainedWorkout>()
/** Opens the dialog that saves a client's workout in the library, under a new name and without the results. */
export const openSaveToLibrary = (event: TrainedWorkout) => {
  workoutToSave.value = event
  void openStandaloneDialog('changeNameWorkoutModal', () => import('./changeNameWorkoutModal.vue'))
}
