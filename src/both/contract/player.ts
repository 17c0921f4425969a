import { z } from 'zod'
import { BURNT_ENERGY, DURATION, isWithin, KILOMETRES, LOAD, REPETITIONS } from '../bounds'
import { cardioResult } from './calEvents'
import {
  addedLater,
  done,
  numericText,
  id,
  idOf,
  list,
  referenceId,
  method,
  publication,
  text,
} from './define'
import { itemResult, workoutItem, type WorkoutItem } from './workouts'

const time = z.object({
  hours: numericText(DURATION),
  minutes: numericText(DURATION),
  seconds: numericText(DURATION),
})
const workoutResult = z.object({
  comments: text(),
  /** The effort, from 1 to 10. Missing if the client has not rated it. */
  rpe: text(20).optional(),
  time,
})
const setsOf = (item: WorkoutItem) => {
  const holders = item.type === 'superset' ? item.supersetExercises : [item.type === 'simple' ? item : {}]
  return holders.flatMap(({ result }: { result?: z.infer<typeof itemResult> }) => result?.sets ?? [])
}
const trainedItem = workoutItem.refine(item =>
  setsOf(item).every(({ reps, weight }) => isWithin(REPETITIONS)(reps) && isWithin(LOAD)(weight)),
)
const figures = z.object({
  distance: numericText(KILOMETRES).optional(),
  calories: numericText(BURNT_ENERGY).optional(),
  time: time.optional(),
})
/** For tasks that come from a group: whether the members of the group may see the result. */
const shareWithGroup = z.boolean().optional()
/** The id of the group that may see the result. If the task now belongs to another group, the result is not shared. */
const groupId = id.optional()

/**
 * The result as it was when the user began to edit it. Needed to merge changes by other users. If two users have
 * changed the same value, the last one to save wins. But trainers cannot overwrite the sets that the client has
 * entered.
 */
const startOfWorkout = z.object({
  exercises: list(workoutItem, 500),
  resultGeneral: workoutResult.partial(),
  images: list(referenceId, 10),
  shareWithGroup,
  groupId,
})
const startOfTask = z.object({ resultCardio: cardioResult, shareWithGroup, groupId })

export const methods = {
  /**
   * Stores or corrects the result of a workout. Arguments: the event, the exercises with their results, the general
   * result, the photo, whether the group may see the result, whether a trainer has recorded it, and the result as it
   * was when the user began to edit it.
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
      addedLater(startOfWorkout),
    ],
    done,
  ),
  /** Like `setWorkoutResults`, for cardio, live sessions and video sessions. */
  setResults: method(
    'client',
    [
      idOf('CalEvents'),
      cardioResult.extend({ target: figures.optional() }),
      shareWithGroup,
      addedLater(startOfTask),
    ],
    done,
  ),
  /**
   * Replaces the photo of a workout's result. Needed because the upload of a photo may end after the result was stored.
   */
  setResultPhoto: method(['client', 'team'], [idOf('CalEvents'), idOf('Images')], done),
}

export const publications = {
  /** The exercises of an event's workout, including those in supersets, with their pictures. */
  exercisesClientByCalEventId: publication(
    'signedIn',
    [idOf('CalEvents').optional()],
    ['Exercises', 'Images'],
  ),
}
