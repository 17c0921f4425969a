import type { CalEvent } from '@/both/contract/calEvents'
import type { WorkoutItem } from '@/both/contract/workouts'
import { eventsAskingFor } from '@/both/eventKinds'
import { shareDone } from '@/both/workoutDone'
import { isTimed, notedTwice, storeResults } from '@/both/workoutResults'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { applyChanges } from '../../connection/edits'
import { refuse } from '../../connection/refuse'
import { ownClient, visibleClients } from '../../connection/rights'
import { db } from '../../store/store'
import { eventInForce, permitEditing } from '../calendar'
import { tellResultComment } from '../chat'
import { exercisesOf } from '../exercises'
import { followUp } from '../progress'
import { restore } from '../tasks'

const WITHOUT_SETS = eventsAskingFor('training', 'session').filter(type => type !== 'workout')

export const methods = defineMethods({
  setWorkoutResults(caller, eventId, recorded, result, photos, share, _byTrainer, start) {
    const event = trainedEvent(caller, eventId, ['workout'])
    const { workout } = event
    if (!workout) return refuse('notFound', 'Este entrenamiento ya no existe.')
    if (caller.role !== 'client' && start && notedTwice(workout.exercises, recorded, start.exercises).length)
      return refuse('changedMeanwhile', 'El cliente ha anotado lo mismo mientras tanto.')
    const exercises = storeResults(workout.exercises, recorded, start?.exercises)
    const stored = { resultGeneral: {}, images: [], ...workout, shareWithGroup: event.shareWithGroup }
    const sent = { resultGeneral: result, images: photos, shareWithGroup: shownTo(event, share, start) }
    const { resultGeneral, images, ...shared } = join(stored, start, sent)
    // What has passed since the start was filled in by nobody: it counts where nobody has noted a time.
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
    tellResultComment(caller, event, resultGeneral.comments)
  },
  setResultPhoto(caller, eventId, image) {
    const { workout } = trainedEvent(caller, eventId, ['workout'])
    if (!workout || !isPhotoOf(caller, image)) return refuse('notFound', 'Esta foto ya no existe.')
    db.CalEvents.change(eventId, draft => void (draft.workout!.images = [image]))
  },
  setResults(caller, eventId, result, share, start) {
    const event = trainedEvent(caller, eventId, WITHOUT_SETS)
    const isToCome = event.type === 'liveSession' && !event.completed && event.date > now()
    if (isToCome) refuse('sessionToCome', 'La sesión todavía no ha empezado.')
    const stored = { resultCardio: {}, ...event }
    const joined = join(stored, start, { resultCardio: result, shareWithGroup: shownTo(event, share, start) })
    complete(event, joined)
    tellResultComment(caller, event, joined.resultCardio.comments)
  },
})

/** A result may have waited for a line and is never refused: where others have noted the same, the last saved counts. */
const join: typeof applyChanges = (stored, start, sent) =>
  applyChanges(stored, start, sent, ({ mine }) => mine)

/** Whoever has shown it to one group has not shown it to another one, which the task may have passed to meanwhile. */
const shownTo = (
  { calEventCommunityGroup }: CalEvent,
  share: boolean | undefined,
  { groupId = calEventCommunityGroup }: { groupId?: string } = {},
) => (share ? groupId === calEventCommunityGroup : share)

function trainedEvent(caller: Caller, eventId: string, types: readonly CalEvent['type'][]) {
  const event = begunEvent(eventId)
  if (caller.role === 'client') ownClient(caller, event.clientId)
  else permitEditing(caller, event)
  return types.includes(event.type) ? event : refuse('notAllowed', 'Aquí no se puede guardar un resultado.')
}

/** What was taken off the calendar while it was being trained counts all the same, whoever writes it down. */
function begunEvent(eventId: string) {
  const event = db.CalEvents.findOne(eventId)
  return event && eventsAskingFor('training').includes(event.type) ? event : eventInForce(eventId)
}

/** What follows from it follows once: a result that is mended is no second one. */
function complete(event: CalEvent, result: Partial<CalEvent>) {
  if (event.removed) restore(event)
  db.CalEvents.change(event._id, draft => Object.assign(draft, result, { completed: true, updatedAt: now() }))
  if (!event.completed) followUp(event.clientId, event)
}

/** The share of what was to be done that was done, as a percentage. */
export function complianceOf(items: readonly WorkoutItem[]) {
  const tasks = items.filter(({ type }) => type === 'simple' || type === 'superset')
  const done = tasks.reduce((sum, item) => sum + shareDone(item), 0)
  return tasks.length ? Math.round((100 * done) / tasks.length) : 100
}

/** The one that stands there already, or one that the caller has uploaded. */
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
