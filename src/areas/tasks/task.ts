/**
 * A task is something for a client to do on a certain day. Trainers put tasks into the calendars of clients and on the
 * days of programs, with the same fields (`TaskFields`). The other files of this folder handle one kind of task each:
 * `…Values()` returns the initial values of its fields, and `…Task()` returns the data to store.
 */
import { copy } from '@/both/frozen'
import { PERMISSIONS_TO_PLAN, type Permission } from '@/both/permissions'
import { Workouts } from '@/collections'
import { Refused, withSubscription } from '@/core/connection'
import { permissions } from '@/core/whoAmI'
import { t } from '@/i18n'
import type { ItemType } from './kinds'
import { cardioValues, type CardioValues } from './cardio'
import { isEmptyMessage, messageValues, type MessageValues } from './message'
import { sessionFaults, sessionValues, type SessionValues } from './session'
import { videoValues, type VideoValues } from './video'

/** The kinds of tasks for a day. "program" starts a program on that day. */
export type TaskKind = 'workout' | 'cardio' | 'body' | 'session' | 'video' | 'message' | 'form' | 'program'

/** The values of the fields for all kinds of tasks, so that the user can switch between kinds without losing input. */
export interface TaskValues {
  kind: TaskKind
  workoutId?: string
  cardio: CardioValues
  /** What the client has to measure. */
  body: { bodyStats: boolean; bodyPhoto: boolean }
  session: SessionValues
  video: VideoValues
  message: MessageValues
  formId?: string
  programId?: string
}

export const taskValues = (): TaskValues => ({
  kind: 'workout',
  cardio: cardioValues(),
  body: { bodyStats: true, bodyPhoto: false },
  session: sessionValues(),
  video: videoValues(),
  message: messageValues(),
})

const IS_INCOMPLETE: Record<TaskKind, (values: TaskValues) => boolean> = {
  workout: ({ workoutId }) => !workoutId,
  cardio: () => false,
  body: ({ body }) => !body.bodyStats && !body.bodyPhoto,
  session: ({ session }) => Object.values(sessionFaults(session)).some(Boolean),
  video: ({ video }) => !video.video,
  message: ({ message }) => isEmptyMessage(message),
  form: ({ formId }) => !formId,
  program: ({ programId }) => !programId,
}
export const isIncomplete = (values: TaskValues) => IS_INCOMPLETE[values.kind](values)

/** Changes the kind of the task. If the user has not typed anything yet, this is not treated as an unsaved change. */
export const chooseKind = <Values extends TaskValues>(
  form: { values: Values; dirty: boolean; fill: (values: Values) => void },
  kind: TaskKind,
) => {
  if (form.dirty) form.values.kind = kind
  else form.fill({ ...form.values, kind })
}

/**
 * Returns whether the user may plan this kind of item. Some items run an action on their day: for example,
 * "archiveClient" archives the client. To plan such an item, the user needs the permission for the action.
 */
export const mayPlan = (type: ItemType) => {
  const permission = (PERMISSIONS_TO_PLAN as { readonly [type in ItemType]?: Permission })[type]
  return !permission || permissions.value[permission]
}

export interface KindOption {
  kind: TaskKind
  /** Determines the color and the icon. */
  type: ItemType
  label: string
}
/** The kinds of tasks that the user may plan. A program cannot contain another program. */
export const taskKinds = (inProgram = false): KindOption[] => {
  const kinds: Record<TaskKind, Omit<KindOption, 'kind'>> = {
    workout: { type: 'workout', label: t('modals.newevent.WORKOUT') },
    cardio: { type: 'cardio', label: t('modals.newevent.CARDIO') },
    body: { type: 'bodyStats', label: t('modals.newevent.BODY') },
    session: { type: 'liveSession', label: t('modals.newevent.SESSION') },
    video: { type: 'videoSession', label: t('modals.newevent.VIDEO') },
    message: { type: 'programMsg', label: t('modals.newitemcommunity.MESSAGE') },
    form: { type: 'programForm', label: t('modals.newevent.FORM') },
    program: { type: 'nextProgramStart', label: t('modals.newevent.PROGRAM') },
  }
  return Object.entries(kinds)
    .map(([kind, option]) => ({ kind: kind as TaskKind, ...option }))
    .filter(({ kind, type }) => mayPlan(type) && (kind !== 'program' || !inProgram))
}

/** Loads the whole workout, then calls `work`. Lists load only the names of workouts. */
export const withWorkout = async <Result>(
  workoutId: string | undefined,
  work: () => Result | Promise<Result>,
) => (workoutId ? withSubscription('workoutById', [workoutId], work) : work())

export const workoutTask = (workoutId: string) => {
  const workout = Workouts.findOne(workoutId)
  if (!workout) throw new Refused('notFound')
  return { type: 'workout' as const, title: workout.name, workout: copy(workout) }
}

/** Returns one task for the measurements, and one task for the photos. */
export const bodyTasks = ({ bodyStats, bodyPhoto }: TaskValues['body']) => [
  ...(bodyStats ? [{ type: 'bodyStats' as const, title: t('library.nutrition.programs.METRICS') }] : []),
  ...(bodyPhoto
    ? [{ type: 'bodyPhoto' as const, title: t('library.nutrition.programs.PROGRESSPHOTO') }]
    : []),
]
