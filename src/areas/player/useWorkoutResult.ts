import type { SentMeta } from '@/both/contract/core'
import { computed } from 'vue'
import { isTimed } from '@/both/workoutResults'
import { Clients } from '@/collections'
import { ANSWER, fileToSend, toDeviceFile, waitingAt } from '@/core/outbox'
import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'
import { chosenPhoto, resultDraftOf, setChosenPhoto, startOfRun, unchangedValues } from './runStorage'
import type { Result } from './sendResult'
import { timeBetween, toTimeTexts } from './recording'
import { toShare, toStoredShare } from './sharing'
import type { Run } from './useRun'
import { placeOfResult, trainedTimeInOutbox } from './resultInOutbox'

/**
 * The state of the result form of a workout: the values of its fields, and the calls that save them. Changed values are
 * kept on this device until the server has the result.
 */
export const useWorkoutResult = (run: Run, endedAt: () => Date) => {
  const id = computed(() => run.taskId)
  const stored = computed(() => run.event?.workout?.resultGeneral)
  const client = computed(() => Clients.findOne(run.event?.clientId))

  /** Returns how long the client has trained. Undefined if the stored result already has a time. */
  const trainedTime = () => {
    if (!isRole('client') || isTimed(stored.value?.time)) return undefined
    const start = startOfRun(id.value)
    return trainedTimeInOutbox(id.value) ?? (start && timeBetween(start, endedAt()))
  }

  const values = computed(() => {
    const draft = resultDraftOf(id.value)
    const rpe = draft.rpe ?? stored.value?.rpe
    return {
      comments: draft.comments ?? stored.value?.comments ?? '',
      rpe: rpe === undefined ? undefined : String(rpe),
      time: draft.time ?? toTimeTexts(trainedTime() ?? stored.value?.time),
      share: draft.share ?? toShare(run.event?.shareWithGroup),
    }
  })

  const photo = computed(() => {
    const chosen = chosenPhoto(id.value)
    return chosen && new File([chosen.bytes], chosen.name, { type: chosen.type })
  })
  const pickPhoto = async (picked: File) => setChosenPhoto(id.value, await toDeviceFile(picked, picked.name))
  const removePhoto = () => {
    setChosenPhoto(id.value)
    // The photo may already wait in the outbox, if the user has saved the result without a connection.
    for (const entry of waitingAt(placeOfResult(id.value))) if (entry.files.length) entry.takeBack()
  }

  /** Returns the call that creates the event from a group's post. Undefined if the event already exists. */
  const callBefore = () => (run.eventId ? undefined : run.createEventCall())
  const eventId = () => run.eventId ?? ANSWER
  const photoToSend = () => {
    if (!photo.value) return undefined
    const meta: SentMeta = { clientId: client.value?._id, type: 'resultWorkoutPhoto' }
    const file = fileToSend('Images', photo.value, meta)
    return {
      file,
      before: callBefore(),
      call: { name: 'setResultPhoto', args: [eventId(), file.id] },
    } as const
  }

  /** Returns the server calls that save the result and the photo. */
  const result = (): Result => {
    const { share, ...general } = values.value
    const images = [...(run.event?.workout?.images ?? [])]
    const byTrainer = isRole('client') ? undefined : true
    const shared = toStoredShare(run, share)
    const start = {
      exercises: [...run.itemsAtStart],
      resultGeneral: unchangedValues(id.value, general),
      images,
      shareWithGroup: resultDraftOf(id.value).share ? undefined : shared,
      groupId: run.groupId,
    }
    return {
      taskId: id.value,
      title: run.event?.title ?? run.workout?.name ?? t('clients.groups.WORKOUT'),
      before: callBefore(),
      call: {
        name: 'setWorkoutResults',
        args: [eventId(), [...run.results], general, images, shared, byTrainer, start],
      },
      photo: photoToSend(),
    }
  }

  return { values, photo, pickPhoto, removePhoto, result }
}
