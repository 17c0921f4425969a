import type { SentMeta } from '@/both/contract/core'
import { computed } from 'vue'
import { isTimed } from '@/both/workoutResults'
import { Clients } from '@/collections'
import { ANSWER, fileToSend } from '@/core/outbox'
import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'
import { keepDraft, keptDraft, startOfRun, unchangedValues, type ResultDraft } from './keptRun'
import type { Result } from './leavingResult'
import { timeBetween, typedTime } from './recording'
import { choiceOf, flagOf } from './sharing'
import type { Run } from './useRun'
import { waitingTime } from './waitingResult'

/**
 * The state of the result form of a workout: the values of its fields, and the calls that save them. Changed values are
 * kept on this device until the server has the result.
 */
export const useFinish = (run: Run, endedAt: () => Date) => {
  const id = computed(() => run.taskId)
  const stored = computed(() => run.event?.workout?.resultGeneral)
  const client = computed(() => Clients.findOne(run.event?.clientId))

  /**
   * Returns how long the client has trained, or undefined if the event already has a time. A result that waits for a
   * connection keeps its time.
   */
  const timePassed = () => {
    if (!isRole('client') || isTimed(stored.value?.time)) return undefined
    const start = startOfRun(id.value)
    return waitingTime(id.value) ?? (start && timeBetween(start, endedAt()))
  }

  const values = computed(() => {
    const draft = keptDraft(id.value)
    const rpe = draft.rpe ?? stored.value?.rpe
    return {
      comments: draft.comments ?? stored.value?.comments ?? '',
      rpe: rpe === undefined ? undefined : String(rpe),
      time: draft.time ?? typedTime(timePassed() ?? stored.value?.time),
      share: draft.share ?? choiceOf(run.event?.shareWithGroup),
    }
  })
  const change = (changes: ResultDraft) => keepDraft(id.value, changes)

  const photo = computed(() => {
    const { photo: kept } = keptDraft(id.value)
    return kept && new File([kept.bytes], kept.name, { type: kept.type })
  })

  /** Returns the call that creates the event, if the client has started a group's post while offline. */
  const before = () => (run.eventId ? undefined : run.taking())
  const eventId = () => run.eventId ?? ANSWER
  const photoToSend = () => {
    if (!photo.value) return undefined
    const meta: SentMeta = { clientId: client.value?._id, type: 'resultWorkoutPhoto' }
    const file = fileToSend('Images', photo.value, meta)
    return { file, before: before(), call: { name: 'setResultPhoto', args: [eventId(), file.id] } } as const
  }

  /** The calls that save the result and, after it, the photo. */
  const result = (): Result => {
    const { share, ...general } = values.value
    const images = [...(run.event?.workout?.images ?? [])]
    const byTrainer = isRole('client') ? undefined : true
    const shared = flagOf(run, share)
    const start = {
      exercises: [...run.begun],
      resultGeneral: unchangedValues(id.value, general),
      images,
      shareWithGroup: keptDraft(id.value).share ? undefined : shared,
      groupId: run.groupId,
    }
    return {
      taskId: id.value,
      title: run.event?.title ?? run.workout?.name ?? t('clients.groups.WORKOUT'),
      before: before(),
      call: {
        name: 'setWorkoutResults',
        args: [eventId(), [...run.results], general, images, shared, byTrainer, start],
      },
      photo: photoToSend(),
    }
  }

  return { values, change, photo, result }
}
