import { shallowRef } from 'vue'
import type { CalEvent } from '@/both/contract/calEvents'
import { formatMomentInWords } from '@/core/helpers/dateTime'
import { go } from '@/core/routing'
import { t } from '@/i18n'
import { openBeside } from '@/kit/dialogs'
import { confirm } from '@/kit/messages'
import { forgetRun, startOfRun } from './keptRun'
import { endTimer } from './timers/timers'

declare module '@/kit/dialogs' {
  interface Dialogs {
    /** Closes a workout with its result. */
    myModal: true
    workoutViewForClientsModal: true
  }
}

type Event = Pick<CalEvent, '_id' | 'completed'>

/**
 * Where a run is under way, asks whether to go on or to start again, which discards what was recorded. False when
 * the question was closed without an answer: then nothing has changed.
 */
export const mayRun = async ({ _id, completed }: Event) => {
  const startDate = startOfRun(_id)
  if (!startDate || completed) return true
  const answer = await confirm({
    icon: 'info',
    harmless: true,
    title: t('clients.clientside.swal.PENDINGTRAIN'),
    text: t('clients.clientside.swal.STARTDATE') + formatMomentInWords(startDate),
    cancelLabel: t('clients.clientside.swal.STARTAGAIN'),
    confirmLabel: t('clients.clientside.swal.CONTINUE'),
  })
  if (answer === 'refused') {
    forgetRun(_id)
    endTimer()
  }
  return answer !== 'dismissed'
}

interface ShownResult {
  readonly eventId: string
  /** Among the results of a group, from 1. */
  readonly position?: number
}
export const shownResult = shallowRef<ShownResult>()

/** Shows a workout that was done, item by item. */
export const openCompletedWorkout = (eventId: string, position?: number) => {
  shownResult.value = { eventId, position }
  void openBeside('workoutViewForClientsModal', () => import('./workoutViewForClientsModal.vue'))
}

/** For clients: opens a workout of their own calendar in the player, or what has become of it. */
export const openWorkout = async (event: Event) => {
  if (event.completed) openCompletedWorkout(event._id)
  else if (await mayRun(event)) await go('workoutView', undefined, { event: event._id })
}

/** For trainers: records a workout in the client's name, or mends its results. */
export const openWorkoutRecording = async (event: Event & Pick<CalEvent, 'clientId'>) => {
  const { _id: calEventId, clientId } = event
  if (await mayRun(event)) await go('completeWorkoutProfessional', { clientId, calEventId })
}
