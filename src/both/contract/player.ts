import { z } from 'zod'
import { BURNT_ENERGY, DURATION, isWithin, KILOMETRES, LOAD, REPETITIONS } from '../bounds'
import { cardioResult } from './calEvents'
import { added, done, figure, id, idOf, list, mentioned, method, publication, text } from './define'
import { itemResult, workoutItem, type WorkoutItem } from './workouts'

const time = z.object({ hours: figure(DURATION), minutes: figure(DURATION), seconds: figure(DURATION) })
const workoutResult = z.object({
  comments: text(),
  /** From 1 to 10; none when the effort was not told. */
  rpe: text(20).optional(),
  time,
})
const seriesOf = (item: WorkoutItem) => {
  const holders = item.type === 'superset' ? item.supersetExercises : [item.type === 'simple' ? item : {}]
  return holders.flatMap(({ result }: { result?: z.infer<typeof itemResult> }) => result?.sets ?? [])
}
const trainedItem = workoutItem.refine(item =>
  seriesOf(item).every(({ reps, weight }) => isWithin(REPETITIONS)(reps) && isWithin(LOAD)(weight)),
)
const figures = z.object({
  distance: figure(KILOMETRES).optional(),
  calories: figure(BURNT_ENERGY).optional(),
  time: time.optional(),
})
/** Whether the group may see it, for what came from one. */
const shareWithGroup = z.boolean().optional()
/** The group that was named to whoever has shared it: meanwhile the task may belong to another one. */
const groupId = id.optional()

/**
 * What a result began with, without what its author has filled in: of that, what is sent unchanged stays as others may
 * have noted it meanwhile. Where both have noted the same, the last saved counts.
 */
const startOfWorkout = z.object({
  exercises: list(workoutItem, 500),
  resultGeneral: workoutResult.partial(),
  images: list(mentioned, 10),
  shareWithGroup,
  groupId,
})
const startOfTask = z.object({ resultCardio: cardioResult, shareWithGroup, groupId })

export const methods = {
  /**
   * Stores what a client has trained, also when it was stored before: the items with their results, the general
   * result, the photo, whether the group may see it, and whether a trainer has recorded it.
   */
  setWorkoutResults: method(
    ['client', 'team'],
    [
      idOf('CalEvents'),
      list(trainedItem, 500),
      workoutResult,
      list(idOf('Images'), 10),
      shareWithGroup,
      z.literal(true).optional(),
      added(startOfWorkout),
    ],
    done,
  ),
  /** The same for cardio, live and video sessions. */
  setResults: method(
    'client',
    [
      idOf('CalEvents'),
      cardioResult.extend({ target: figures.optional() }),
      shareWithGroup,
      added(startOfTask),
    ],
    done,
  ),
  /** Puts a photo in the place of the one that a workout's result has: it may arrive long after the result. */
  setResultPhoto: method(['client', 'team'], [idOf('CalEvents'), idOf('Images')], done),
}

export const publications = {
  /** The exercises of an event's workout, also those within supersets, with their pictures. */
  exercisesClientByCalEventId: publication(
    'signedIn',
    [idOf('CalEvents').optional()],
    ['Exercises', 'Images'],
  ),
}
