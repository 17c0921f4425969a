import { computed } from 'vue'
import { Clients } from '@/collections'
import { callQuietly, upload } from '@/core/connection'
import { isRole } from '@/core/whoAmI'
import { forgetRun, keepDraft, keptDraft, startOfRun, type ResultDraft } from './keptRun'
import { timeBetween, typedTime } from './recording'
import { choiceOf, flagOf } from './sharing'
import type { Run } from './useRun'

/** What closes a run: its values, kept on the device while they are filled in, and how they are stored. */
export const useFinish = (run: Run, endedAt: () => Date) => {
  const id = computed(() => run.eventId!)
  const stored = computed(() => run.event?.workout?.resultGeneral)
  const client = computed(() => Clients.findOne(run.event?.clientId))

  const timeTaken = () => {
    const start = isRole('client') && !stored.value ? startOfRun(id.value) : undefined
    return start ? timeBetween(start, endedAt()) : typedTime(stored.value?.time)
  }

  const values = computed(() => {
    const draft = keptDraft(id.value)
    const rpe = draft.rpe ?? stored.value?.rpe
    return {
      comments: draft.comments ?? stored.value?.comments ?? '',
      rpe: rpe === undefined ? undefined : String(rpe),
      time: draft.time ?? timeTaken(),
      share: draft.share ?? choiceOf(run.event?.shareWithGroup),
    }
  })
  const change = (changes: ResultDraft) => keepDraft(id.value, changes)

  const storedPhotos = async () => {
    const { photo, photoId } = keptDraft(id.value)
    if (photoId) return [photoId]
    if (!photo) return [...(run.event?.workout?.images ?? [])]
    const meta = { clientId: client.value?._id, type: 'resultWorkoutPhoto' }
    const { _id } = await upload('Images', photo, meta)
    change({ photoId: _id })
    return [_id]
  }

  const store = async () => {
    const { share, ...general } = values.value
    const images = await storedPhotos()
    const byTrainer: [] | [true] = isRole('client') ? [] : [true]
    const shared = flagOf(run, share)
    await callQuietly('setWorkoutResults', id.value, [...run.results], general, images, shared, ...byTrainer)
    forgetRun(id.value)
  }

  return { values, change, store }
}
