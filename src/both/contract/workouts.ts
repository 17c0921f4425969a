import { z } from 'zod'
import {
  addedLater,
  copiedFrom,
  day,
  done,
  id,
  idOf,
  list,
  referenceId,
  method,
  moment,
  publication,
  text,
  upTo,
  type Shape,
} from './define'
import { LONGEST_WORKOUT, MOST_ITEMS } from '../sizes'
import { itemFields, listOf, saved, versionRead } from './library'

/** A number as typed. The number 1 if the user has emptied the field. */
const count = z.union([z.number(), text(20)])
const itemStatus = z.enum(['pending', 'completed', 'missed']).optional()
/** The recorded result of an exercise, with one entry for each set. Numbers are as typed. */
export const itemResult = z
  .object({ sets: list(z.object({ reps: text(20).optional(), weight: text(20).optional() }), 100) })
  .optional()
/** The id of an exercise in the library. The exercise is only sent to users who may see it. */
const exerciseId = referenceId
const name = text(500)
const notes = text()
const target = text(500)
const seconds = text(20).or(z.number().transform(String))
const pictures = z.union([list(referenceId, 10), z.literal(false)]).optional()
const address = z.union([text(2000), z.literal(false)]).optional()

const simpleItem = z.object({
  type: z.literal('simple'),
  /**
   * The id of the exercise in the library. If a workout contains the exercise more than once, the further ids end with
   * "_" and a number.
   */
  exerciseId,
  name_provisional: name,
  url_provisional: address,
  images_provisional: pictures,
  thumbnailUrl: text(2000).optional(),
  sets: count,
  target,
  /** In seconds. */
  rest: seconds,
  notes: notes.default(''),
  status: itemStatus,
  /** Whether the exercise was deleted from the library. */
  removed: z.boolean().optional(),
  result: itemResult,
})

const supersetMember = z.object({
  supersetExerciseId: exerciseId,
  supersetName_provisional: name,
  supersetUrl_provisional: address,
  supersetImages_provisional: pictures,
  supersetThumbnailUrl: text(2000).optional(),
  supersetTarget: target,
  supersetRest: seconds,
  supersetNotes: notes.optional(),
  removed: z.boolean().optional(),
  result: itemResult,
})

const MOST_MEMBERS = 50
const superset = z.object({
  type: z.literal('superset'),
  exerciseId,
  rounds: count,
  supersetExercises: list(supersetMember, MOST_MEMBERS),
  status: itemStatus,
})

const restItem = z.object({ type: z.literal('rest'), exerciseId, rest: seconds, status: itemStatus })

const block = z.object({ type: z.literal('block'), blockId: text(200), titleBlock: text(2000) })

export const workoutItem = z.discriminatedUnion('type', [simpleItem, superset, restItem, block])
export type WorkoutItem = Shape<typeof workoutItem>
export type SimpleItem = Shape<typeof simpleItem>
export type Superset = Shape<typeof superset>
export type SupersetMember = Shape<typeof supersetMember>

const content = {
  name,
  description: text().optional(),
  /**
   * Default: "standard". A simple workout contains only exercises and blocks. Pages show the notes of its exercises,
   * but not the sets, targets and rests.
   */
  mode: z.enum(['standard', 'simple']).optional(),
  exercises: list(workoutItem, MOST_ITEMS),
}

export const workoutShape = z.looseObject({ _id: idOf('Workouts'), ...content, ...itemFields })
export type Workout = Shape<typeof workoutShape>

/**
 * The copy of a workout on a client's calendar or in a program. When the client has done the workout, the copy also
 * contains the results.
 */
export const workoutCopy = z.object({
  _id: referenceId.optional(),
  ...content,
  ...itemFields,
  /** The ids of pictures. The first picture is the photo of the result. */
  images: list(referenceId, 10).optional(),
  resultGeneral: z
    .object({
      comments: text().optional(),
      /** The effort, from 1 to 10. */
      rpe: count.optional(),
      time: z.object({ hours: count, minutes: count, seconds: count }).partial().optional(),
      /** How much of the workout was done, in percent. */
      compliance: z.number().optional(),
    })
    .optional(),
})
export type WorkoutCopy = Shape<typeof workoutCopy>

/** An item of a planned workout. If the workout was copied from a completed one, the results are left out. */
const plannedItem = z.discriminatedUnion('type', [
  simpleItem.omit({ result: true }),
  superset.extend({ supersetExercises: list(supersetMember.omit({ result: true }), MOST_MEMBERS) }),
  restItem,
  block,
])
const planned = { ...content, exercises: list(plannedItem, MOST_ITEMS) }
/**
 * A planned workout, without photo and result. `_id` is the id of the original workout. Trainers who look after a
 * client with the copy may also open the original.
 */
export const plannedCopy = workoutCopy
  .omit({ images: true, resultGeneral: true })
  .extend({ ...planned, _id: copiedFrom('Workouts').optional() })

/** The content that the editor sends. */
const workoutContent = upTo(LONGEST_WORKOUT, z.object(planned))
export type WorkoutContent = Shape<typeof workoutContent>

/** The workout as it was when the user began to edit it. Needed to merge changes by other users. */
const start = addedLater(workoutContent)

const plannedWorkout = z.object({ title: name, workout: upTo(LONGEST_WORKOUT, plannedCopy) })
/**
 * An edited workout on a client's calendar. The edit is also applied to later workouts with the name `_workoutName`.
 */
const laterEvents = z.object({
  _clientId: idOf('Clients'),
  /** The name of the workout before the edit. */
  _workoutName: text(),
  _date: moment,
  _day: day.optional(),
  /** The edited event. The id distinguishes the event from others with the same name. */
  _calEventUpdated: plannedWorkout.extend({ _id: addedLater(idOf('CalEvents')) }),
})

export const methods = {
  /** Both methods save the workout in the library or, if the owner has to approve it, submit it for approval. */
  addWorkoutPrivate: method('team', [workoutContent], saved),
  addWorkoutToValidate: method('team', [workoutContent], saved),
  updateWorkout: method('team', [workoutContent, idOf('Workouts'), start], saved),
  updateWorkoutReturnValidation: method('team', [workoutContent, idOf('Workouts'), start], saved),
  /** Changes a workout that waits for approval. */
  updateWorkoutToValidate: method('team', [workoutContent, idOf('ItemsToValidate'), start], done),
  validateWorkout: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeWorkout: method('team', [idOf('Workouts'), versionRead], done),
  /** Returns the id of the copy. */
  duplicateWorkout: method('team', [idOf('Workouts')], id),
  /** Returns the client's open events with a workout of this name, from a day on, earliest first. */
  futureWorkoutEventToClient: method(
    'team',
    [idOf('Clients'), text(), moment, day.optional()],
    z.array(z.object({ _id: id, date: moment })),
  ),
  /**
   * Saves an edited workout on a client's calendar, and applies the edit to the client's open workouts with the same
   * name, from the day of the edited workout on. Workouts that have no exercise in common with the edited workout stay
   * as they are. Returns how many workouts have changed.
   */
  updateFutureEventToClient: method('team', [laterEvents, addedLater(plannedWorkout)], z.number()),
}

export const publications = {
  allWorkouts: listOf('Workouts'),
  /** The names of the workouts in the team's library, including those that the platform shares. */
  workoutNames: publication('team', [], ['Workouts']),
  workoutById: publication('team', [idOf('Workouts')], ['Workouts']),
}
