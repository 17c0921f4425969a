import { copy } from '@/both/frozen'
import { TO_PLAN, type Permission } from '@/both/permissions'
import { Workouts } from '@/collections'
import { Refused, whileAtHand } from '@/core/connection'
import { permissions, professional } from '@/core/whoAmI'
import { t } from '@/i18n'
import type { ItemType } from './kinds'
import { cardioValues, type CardioValues } from './cardio'
import { isEmptyMessage, messageValues, type MessageValues } from './message'
import { sessionFaults, sessionValues, type SessionValues } from './session'
import { videoValues, type VideoValues } from './video'

/** What can be put on a day; a program begins there. */
export type TaskKind = 'workout' | 'cardio' | 'body' | 'session' | 'video' | 'message' | 'form' | 'program'

/** All kinds at once, so that nothing typed is lost when another one is looked at. */
export interface TaskValues {
  kind: TaskKind
  workoutId?: string
  cardio: CardioValues
  /** What is to be checked. */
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

/** Who only looks at another kind has not typed anything yet that could be lost. */
export const chooseKind = <Values extends TaskValues>(
  form: { values: Values; dirty: boolean; fill: (values: Values) => void },
  kind: TaskKind,
) => {
  if (form.dirty) form.values.kind = kind
  else form.fill({ ...form.values, kind })
}

/** Whether I may do at once what comes true by itself when it is planned. */
export const mayPlan = (type: ItemType) => {
  const permission = (TO_PLAN as { readonly [type in ItemType]?: Permission })[type]
  return !permission || permissions.value[permission]
}

interface Planned {
  readonly type: ItemType
  readonly date: Date
  readonly professionalId?: string
}
/**
 * A session is taken off by whoever leads it, until it begins: who was there stays, and has paid for it. All else is
 * taken off also by whoever has planned it.
 */
export const mayTakeOff = ({ type, date, professionalId }: Planned) =>
  type === 'liveSession' ? date > new Date() : mayPlan(type) || professionalId === professional.value?._id

export interface KindOption {
  kind: TaskKind
  /** Gives the colour and the icon. */
  type: ItemType
  label: string
}
/** The kinds that I may put on a day; a day of a program holds no other program. */
export const taskKinds = (inProgram = false) => {
  const all: KindOption[] = [
    { kind: 'workout', type: 'workout', label: t('modals.newevent.WORKOUT') },
    { kind: 'cardio', type: 'cardio', label: t('modals.newevent.CARDIO') },
    { kind: 'body', type: 'bodyStats', label: t('modals.newevent.BODY') },
    { kind: 'session', type: 'liveSession', label: t('modals.newevent.SESSION') },
    { kind: 'video', type: 'videoSession', label: t('modals.newevent.VIDEO') },
    { kind: 'message', type: 'programMsg', label: t('modals.newitemcommunity.MESSAGE') },
    { kind: 'form', type: 'programForm', label: t('modals.newevent.FORM') },
    { kind: 'program', type: 'nextProgramStart', label: t('modals.newevent.PROGRAM') },
  ]
  return all.filter(({ kind, type }) => mayPlan(type) && (kind !== 'program' || !inProgram))
}

/** Lists know workouts by their names: does the work while all of the chosen one is at hand. */
export const withWorkout = async <Result>(
  workoutId: string | undefined,
  work: () => Result | Promise<Result>,
) => (workoutId ? whileAtHand('workoutById', [workoutId], work) : work())

export const workoutTask = (workoutId: string) => {
  const workout = Workouts.findOne(workoutId)
  if (!workout) throw new Refused('notFound', 'Este entrenamiento ya no existe.')
  return { type: 'workout' as const, title: workout.name, workout: copy(workout) }
}

/** Measures and photos are two tasks. */
export const bodyTasks = ({ bodyStats, bodyPhoto }: TaskValues['body']) => [
  ...(bodyStats ? [{ type: 'bodyStats' as const, title: t('library.nutrition.programs.METRICS') }] : []),
  ...(bodyPhoto
    ? [{ type: 'bodyPhoto' as const, title: t('library.nutrition.programs.PROGRESSPHOTO') }]
    : []),
]
