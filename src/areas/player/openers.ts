import { shallowRef } from 'vue'
import type { CalEvent } from '@/both/contract/calEvents'
import { formatLongMoment, inSentence } from '@/core/helpers/dateTime'
import { go } from '@/core/routing'
import { t } from '@/i18n'
import { openBeside } from '@/kit/dialogs'
import { confirm } from '@/kit/messages'
import { sayKept } from '@/kit/waiting'
import { forgetRun, hasNotes, markRun, startOfRun } from './keptRun'
import { endTimer } from './timers/timers'
import { isResultWaiting } from './waitingResult'

declare module '@/kit/dialogs' {
  interface Dialogs {
    /** Closes a workout with its result. */
    myModal: true
    workoutViewForClientsModal: true
  }
}

type Event = Pick<CalEvent, '_id' | 'completed'>
/** The post of a group from which somebody has come, and to which the way leads back. */
export interface CameFrom {
  postId?: string
}

/**
 * Where a run is under way that was not finished, asks whether to go on or to start again, which discards what was recorded. False when
 * the question was closed without an answer: then nothing has changed.
 */
const mayRun = async (eventId: string) => {
  const startDate = startOfRun(eventId)
  if (!startDate || isResultWaiting(eventId)) return true
  const answer = await confirm({
    icon: 'info',
    harmless: true,
    title: t('clients.clientside.swal.PENDINGTRAIN'),
    text: t('clients.clientside.swal.STARTDATE') + inSentence(formatLongMoment(startDate)),
    otherLabel: t('clients.clientside.swal.STARTAGAIN'),
    confirmLabel: t('clients.clientside.swal.CONTINUE'),
  })
  if (answer === 'other') {
    forgetRun(eventId)
    endTimer()
  }
  return answer !== 'dismissed'
}

/** Whose result it is among those of a group, and for a ranking the place in it, from 1. */
interface OfMember {
  readonly name: string
  readonly imgId?: string
  readonly position?: number
}
interface ShownResult {
  readonly eventId: string
  readonly member?: OfMember
}
export const shownResult = shallowRef<ShownResult>()

/** Shows a workout that was done, item by item. */
export const openCompletedWorkout = (eventId: string, member?: OfMember) => {
  shownResult.value = { eventId, member }
  void openBeside('workoutViewForClientsModal', () => import('./workoutViewForClientsModal.vue'))
}

/** Also for what was done: somebody else may have recorded it while the own run was left unfinished. */
export const openPlayer = async (event: string, { postId }: CameFrom = {}) => {
  if (isResultWaiting(event)) sayKept()
  if (await mayRun(event)) await go('workoutView', undefined, { event, ...(postId && { post: postId }) })
}

/** Goes on with a workout, or begins it at once: one tap is enough to train. */
export const trainWorkout = async (event: string) => {
  markRun(event)
  await go('workoutView', undefined, { event })
}

/** For clients: opens a workout of their own calendar in the player, or what has become of it. */
export const openWorkout = async (event: Event & CameFrom) => {
  const { _id, completed } = event
  // A run is left over where the result came from another device, or from the trainer.
  if (completed && !hasNotes(_id)) forgetRun(_id)
  if (completed && !isResultWaiting(_id)) openCompletedWorkout(_id)
  else await openPlayer(_id, event)
}

/** For trainers: records a workout in the client's name, or mends its results. */
export const openWorkoutRecording = async (event: Event & Pick<CalEvent, 'clientId'>) => {
  const { _id: calEventId, clientId, completed } = event
  // Meanwhile the client may have mended what was done: it begins from what is stored.
  if (completed && !isResultWaiting(calEventId)) forgetRun(calEventId)
  if (await mayRun(calEventId)) await go('completeWorkoutProfessional', { clientId, calEventId })
}
