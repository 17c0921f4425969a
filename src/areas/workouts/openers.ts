import { shallowRef } from 'vue'
import type { CalEvent } from '@/both/contract/calEvents'
import type { WorkoutCopy } from '@/both/contract/workouts'
import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewWorkoutModal: true
    basicworkoutsmodal: true
    changeNameWorkoutModal: true
  }
}

/** A workout on one day of a program. */
export interface WorkoutTask {
  id: string
  type: 'workout'
  title: string
  workout: WorkoutCopy
}

/** A day of a program, counted from 0; a task that stands there already has its id. */
export interface ProgramDay {
  programId: string
  day: number
  taskId?: string
}

/** Where the workout in the editor comes from, and what becomes of it. */
export type WorkoutPlace =
  | { kind: 'library'; workoutId?: string }
  /** Handed in by a collaborator. */
  | { kind: 'approval'; workoutId: string }
  | { kind: 'event'; clientId: string; eventId: string }
  /** One event for each date, which may begin with a workout of the library. */
  | { kind: 'newEvents'; clientId: string; dates: readonly Date[]; workoutId?: string }
  | ({ kind: 'program'; workout?: WorkoutCopy } & ProgramDay)

interface Opened {
  place: WorkoutPlace
  /** Puts the task on its day, in the place of the one with `taskId`. */
  putTask?: (task: WorkoutTask, day: ProgramDay) => unknown
  /** Closes what the editor was opened from. */
  saved?: () => unknown
}
export const opened = shallowRef<Opened>()

export const openEditor = (editor: Opened) => {
  opened.value = editor
  void openBeside('viewWorkoutModal', () => import('./editor/viewWorkoutModal.vue'))
}

export const openNewWorkout = () => openEditor({ place: { kind: 'library' } })
export const openWorkoutOfLibrary = (workoutId: string) =>
  openEditor({ place: { kind: 'library', workoutId } })
export const openWorkoutToValidate = (workoutId: string) =>
  openEditor({ place: { kind: 'approval', workoutId } })

/** Changes the workout of an event, for that day alone or for all that follow. */
export const openWorkoutOfEvent = (
  { _id, clientId }: Pick<CalEvent, '_id' | 'clientId'>,
  saved?: Opened['saved'],
) => openEditor({ place: { kind: 'event', clientId, eventId: _id }, saved })

/** Puts a new workout, or one of the library with changes, on days of a client's calendar. */
export const openWorkoutForClient = (plan: {
  clientId: string
  dates: readonly Date[]
  workoutId?: string
}) => openEditor({ place: { kind: 'newEvents', ...plan } })

/** The same for a day of a program; `workout` is the task's own, or one of the library. */
export const openWorkoutForProgram = (
  day: ProgramDay & { workout?: WorkoutCopy },
  putTask: Opened['putTask'],
) => openEditor({ place: { kind: 'program', ...day }, putTask })

interface ViewedWorkout {
  workout: WorkoutCopy
  /** The way on into the editor, for whoever may change the workout. */
  edit?: () => unknown
}
export const viewedWorkout = shallowRef<ViewedWorkout>()
/** Shows a workout as it will stand on a client's calendar. */
export const openWorkoutView = (workout: WorkoutCopy, edit?: ViewedWorkout['edit']) => {
  viewedWorkout.value = { workout, edit }
  void openBeside('basicworkoutsmodal', () => import('./basicViewWorkoutsModal.vue'))
}

type Trained = Pick<CalEvent, '_id' | 'workout'>
export const workoutToKeep = shallowRef<Trained>()
/** Puts the workout of a client into the library, under a name of its own and without the results. */
export const openSaveToLibrary = (event: Trained) => {
  workoutToKeep.value = event
  void openBeside('changeNameWorkoutModal', () => import('./changeNameWorkoutModal.vue'))
}
