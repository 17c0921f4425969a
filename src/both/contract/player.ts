import { z } from 'zod'
import { cardioResult } from './calEvents'
import { done, idOf, list, method, publication, text } from './define'
import { workoutItem } from './workouts'

const typed = text(20)
const workoutResult = z.object({
  comments: text(),
  /** From 1 to 10; none when the effort was not told. */
  rpe: typed.optional(),
  time: z.object({ hours: typed, minutes: typed, seconds: typed }),
})
/** Whether the group may see it, for what came from one. */
const shareWithGroup = z.boolean().optional()

export const methods = {
  /**
   * Stores what a client has trained, also when it was stored before: the items with their results, the general
   * result, the photo, whether the group may see it, and whether a trainer has recorded it.
   */
  setWorkoutResults: method(
    ['client', 'team'],
    [
      idOf('CalEvents'),
      list(workoutItem, 500),
      workoutResult,
      list(idOf('Images'), 10),
      shareWithGroup,
      z.literal(true).optional(),
    ],
    done,
  ),
  /** The same for cardio, live and video sessions. */
  setResults: method('client', [idOf('CalEvents'), cardioResult, shareWithGroup], done),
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
