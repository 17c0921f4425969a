import type { CalEvent } from '@/both/contract/calEvents'
import type { WorkoutItem } from '@/both/contract/workouts'
import { eventTypesFor } from '@/both/eventKinds'
import { shareDone } from '@/both/workoutDone'
import { isTimed, findConflicts, storeResults } from '@/both/workoutResults'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { applyChanges } from '../../connection/edits'
import { refuse } from '../../rights/refuse'
import { ownClient, visibleClients } from '../../rights/rights'
import { db } from '../../store/store'
import { findEvent, permitEditing } from '../calendar'
import { sendResultComment } from '../chat'
import { exercisesOf } from '../exercises'
import { recordActivity } from '../progress'
import { restoreEvent } from '../tasks'

const WITHOUT_SETS = eventTypesFor('training', 'session').filter(type => type !== 'workout')

export const methods = defineMethods({
  setWorkoutResults(caller, eventId, recorded, result, photos, share, _byTrainer, start) {
    const event = eventForResult(caller, eventId, ['workout'])
    const { workout } = event
    if (!workout) return refuse('notFound')
    if (
      caller.role !== 'client' &&
      start &&
      findConflicts(workout.exercises, recorded, start.exercises).length
    )
      return refuse('changedMeanwhile')
    const exercises = storeResults(workout.exercises, recorded, start?.exercises)
    const stored = { resultGeneral: {}, images: [], ...workout, shareWithGroup: event.shareWithGroup }
    const sent = {
      resultGeneral: result,
      images: photos,
      shareWithGroup: isSharedWithGroup(event, share, start),
    }
    const { resultGeneral, images, ...shared } = mergeResult(stored, start, sent)
    // `result.time` may have been measured automatically, so it is only used if nobody has entered a time.
    const time = isTimed(resultGeneral.time) ? resultGeneral.time : result.time
    complete(event, {
      workout: {
        ...workout,
        exercises,
        resultGeneral: { ...resultGeneral, time, compliance: complianceOf(exercises) },
        images: images.filter(image => isPhotoOf(caller, image, workout.images)),
      },
      ...shared,
      ...(caller.role !== 'client' && { completedByProfessional: true }),
    })
    sendResultComment(caller, event, resultGeneral.comments)
  },
  setResultPhoto(caller, eventId, image) {
    const { workout } = eventForResult(caller, eventId, ['workout'])
    if (!workout || !isPhotoOf(caller, image)) return refuse('notFound')
    db.CalEvents.change(eventId, draft => void (draft.workout!.images = [image]))
  },
  setResults(caller, eventId, result, share, start) {
    const event = eventForResult(caller, eventId, WITHOUT_SETS)
    const isToCome = event.type === 'liveSession' && !event.completed && event.date > now()
    if (isToCome) refuse('sessionToCome')
    const stored = { resultCardio: {}, ...event }
    const merged = mergeResult(stored, start, {
      resultCardio: result,
      shareWithGroup: isSharedWithGroup(event, share, start),
    })
    complete(event, merged)
    sendResultComment(caller, event, merged.resultCardio.comments)
  },
})

/**
 * Merges a sent result with the stored result. The sent result is never refused, because it may have waited on an
 * offline device. If others have entered another value in the same field, the value that arrives last is stored.
 */
const mergeResult: typeof applyChanges = (stored, start, sent) =>
  applyChanges(stored, start, sent, ({ mine }) => mine)

/**
 * Returns whether the group may see the result. If the task now belongs to another group than the one that the client
 * has chosen, the result is not shared.
 */
const isSharedWithGroup = (
  { calEventCommunityGroup }: CalEvent,
  share: boolean | undefined,
  { groupId = calEventCommunityGroup }: { groupId?: string } = {},
) => (share ? groupId === calEventCommunityGroup : share)

function eventForResult(caller: Caller, eventId: string, types: readonly CalEvent['type'][]) {
  const event = findTrainedEvent(eventId)
  if (caller.role === 'client') ownClient(caller, event.clientId)
  else permitEditing(caller, event)
  return types.includes(event.type) ? event : refuse('notAllowed')
}

/** Returns the event, even if it was removed from the calendar: the client may have begun the training before. */
function findTrainedEvent(eventId: string) {
  const event = db.CalEvents.findOne(eventId)
  return event && eventTypesFor('training').includes(event.type) ? event : findEvent(eventId)
}

/**
 * Completes an event. The consequences, such as the entry on the trainers' home page, happen only once, even if the
 * result is corrected later.
 */
function complete(event: CalEvent, result: Partial<CalEvent>) {
  if (event.removed) restoreEvent(event)
  db.CalEvents.change(event._id, draft => Object.assign(draft, result, { completed: true, updatedAt: now() }))
  if (!event.completed) recordActivity(event.clientId, event)
}

/** Returns how much of a workout the client has done, in percent. */
export function complianceOf(items: readonly WorkoutItem[]) {
  const tasks = items.filter(({ type }) => type === 'simple' || type === 'superset')
  const done = tasks.reduce((sum, item) => sum + shareDone(item), 0)
  return tasks.length ? Math.round((100 * done) / tasks.length) : 100
}

/** Whether the photo already belongs to the result, or was uploaded by the caller. */
const isPhotoOf = ({ userId }: Caller, imageId: string, stored: readonly string[] = []) =>
  stored.includes(imageId) || !!db.Images.findOne({ _id: imageId, userId })

export const publications = definePublications({
  exercisesClientByCalEventId(caller, eventId) {
    const options = { fields: { clientId: 1, 'workout.exercises': 1 } } as const
    const event = eventId ? db.CalEvents.findOne(eventId, options) : undefined
    const isSeen = event && db.Clients.count({ $and: [visibleClients(caller), { _id: event.clientId }] })
    return isSeen ? exercisesOf(caller, event.workout?.exercises) : {}
  },
})
