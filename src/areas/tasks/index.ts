import { defineAsyncComponent } from 'vue'

export { cardioTask, cardioValues } from './cardio'
export { iconOf, KINDS, linesOf, titleOfEvent, type ItemType } from './kinds'
export { isEmptyMessage, messageTask, messageValues } from './message'
export { confirmNewSessions, sessionsText } from './programSessions'
export { figuresOf, reportOf } from './results'
export {
  addressOf,
  placeFaults,
  sessionFaults,
  sessionTask,
  sessionValues,
  videoAt,
  type SessionValues,
} from './session'
export {
  bodyTasks,
  chooseKind,
  isIncomplete,
  mayPlan,
  taskKinds,
  taskValues,
  withWorkout,
  workoutTask,
  type TaskKind,
  type TaskValues,
} from './task'
export { videoTask, videoValues } from './video'
export { weeksText } from './weeksText'
/** Each of these components contains the fields for one kind of task. */
export const CardioFields = defineAsyncComponent(() => import('./CardioFields.vue'))
export const FormTaskField = defineAsyncComponent(() => import('./FormTaskField.vue'))
export const MessageFields = defineAsyncComponent(() => import('./MessageFields.vue'))
export const SessionFields = defineAsyncComponent(() => import('./SessionFields.vue'))
export const ProgramField = defineAsyncComponent(() => import('./ProgramField.vue'))
export const WorkoutField = defineAsyncComponent(() => import('./WorkoutField.vue'))
export const VideoFields = defineAsyncComponent(() => import('./VideoFields.vue'))
/** Lets the user choose the kind of a task. */
export const KindChooser = defineAsyncComponent(() => import('./KindChooser.vue'))
export const PlaceFields = defineAsyncComponent(() => import('./PlaceFields.vue'))
/** Shows the result of a completed task: `<ResultReport :report="reportOf(event)" />`. */
export const ResultReport = defineAsyncComponent(() => import('./ResultReport.vue'))
/** The fields of a task, according to its kind. */
export const TaskFields = defineAsyncComponent(() => import('./TaskFields.vue'))
