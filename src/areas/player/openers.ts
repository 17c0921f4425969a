import { shallowRef } from 'vue'
import type { CalEvent } from '@/both/contract/calEvents'
import { formatLongMoment, inSentence } from '@/core/helpers/dateTime'
import { go } from '@/core/routing'
import { t } from '@/i18n'
import { openStandaloneDialog } from '@/kit/dialogs'
import { confirm } from '@/kit/messages'
import { showWillBeSent } from '@/kit/waiting'
import { deleteRun, hasNotes, markAsRunning, moveRunFromPost, startOfRun } from './runStorage'
import { endTimer } from './timers/timers'
import { isResultWaiting } from './resultInOutbox'

declare module '@/kit/dialogs' {
  interface Dialogs {
    /** The result form at the end of a workout. */
    myModal: true
    workoutViewForClientsModal: true
  }
}

type Event = Pick<CalEvent, '_id' | 'completed'>
/** `postId` is set if the client opened the workout from a group's post. The player then returns to this group. */
export interface CameFrom {
  postId?: string
}

/**
 * If the workout was started on this device and is not finished, asks whether to continue, or to start again and
 * discard the recorded values. Returns false if the user cancels. The workout must not be opened in this case.
 */
const askToResume = async (eventId: string) => {
  const startDate = startOfRun(eventId)
  if (!startDate || isResultWaiting(eventId)) return true
  const answer = await confirm({
    icon: 'info',
    harmless: true,
    title: t('clients.clientside.swal.PENDINGTRAIN'),
    text: [
      t('clients.clientside.swal.STARTDATE') + inSentence(formatLongMoment(startDate)),
      t('clients.clientside.swal.STARTAGAINTEXT'),
    ].join('.\n'),
    otherLabel: t('clients.clientside.swal.STARTAGAIN'),
    confirmLabel: t('clients.clientside.swal.CONTINUE'),
  })
  if (answer === 'other') {
    deleteRun(eventId)
    endTimer()
  }
  return answer !== 'dismissed'
}

/** A member of a group whose result is shown. `position` is the rank of the result in the group, from 1. */
interface ResultOwner {
  readonly name: string
  readonly imgId?: string
  readonly position?: number
}
interface ShownResult {
  readonly eventId: string
  readonly member?: ResultOwner
}
export const shownResult = shallowRef<ShownResult>()

/** Shows the result of a completed workout, item by item. */
export const openCompletedWorkout = (eventId: string, member?: ResultOwner) => {
  shownResult.value = { eventId, member }
  void openStandaloneDialog('workoutViewForClientsModal', () => import('./workoutViewForClientsModal.vue'))
}

/**
 * Opens a workout in the player. Clients can also change the result of a completed workout there. `openWorkout` only
 * shows this result.
 */
export const openPlayer = async (event: string, { postId }: CameFrom = {}) => {
  if (isResultWaiting(event)) showWillBeSent()
  moveRunFromPost(event)
  if (await askToResume(event)) await go('workoutView', undefined, { event, ...(postId && { post: postId }) })
}

/** Opens a workout in the player, and starts it if it is not running yet. */
export const trainWorkout = async (event: string) => {
  markAsRunning(event)
  await go('workoutView', undefined, { event })
}

/** For clients: opens a workout of the client's calendar in the player. For a completed workout, shows the result. */
export const openWorkout = async (event: Event & CameFrom) => {
  const { _id, completed } = event
  // The result was recorded on another device or by the trainer. Delete the outdated start time on this device.
  if (completed && !hasNotes(_id)) deleteRun(_id)
  if (completed && !isResultWaiting(_id)) openCompletedWorkout(_id)
  else await openPlayer(_id, event)
}

/** For trainers: opens the screen that records a client's workout, or changes its result. */
export const openWorkoutRecording = async (event: Event & Pick<CalEvent, 'clientId'>) => {
  const { _id: calEventId, clientId, completed } = event
  // Discard old values on this device. The client may have changed the result, so the trainer starts from the stored
  // result.
  if (completed && !isResultWaiting(calEventId)) deleteRun(calEventId)
  if (await askToResume(calEventId)) await go('completeWorkoutProfessional', { clientId, calEventId })
}
