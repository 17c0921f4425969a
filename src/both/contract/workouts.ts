import { z } from 'zod'
import {
  added,
  copiedFrom,
  day,
  done,
  id,
  idOf,
  list,
  mentioned,
  method,
  moment,
  publication,
  text,
  upTo,
  type Shape,
} from './define'
import { LONGEST_WORKOUT, MOST_ITEMS } from '../sizes'
import { envelope, listOf, saved, versionRead } from './library'

/** As typed; the number 1 when the field was emptied. */
const count = z.union([z.number(), text(20)])
const itemStatus = z.enum(['pending', 'completed', 'missed']).optional()
/** One entry for each series, as typed. */
export const itemResult = z
  .object({ sets: list(z.object({ reps: text(20).optional(), weight: text(20).optional() }), 100) })
  .optional()
/** An exercise of the library, which is only looked up where the reader may see it. */
const exerciseId = mentioned
const name = text(500)
const notes = text()
const target = text(500)
const seconds = text(20).or(z.number().transform(String))
const pictures = z.union([list(mentioned, 10), z.literal(false)]).optional()
const address = z.union([text(2000), z.literal(false)]).optional()

const simpleItem = z.object({
  type: z.literal('simple'),
  /** The exercise's id; from its second place in the list on followed by "_" and a number. */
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
  /** The exercise has left the library. */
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
  /** Without one it is "standard". A simple workout holds exercises with notes, and blocks. */
  mode: z.enum(['standard', 'simple']).optional(),
  exercises: list(workoutItem, MOST_ITEMS),
}

export const workoutShape = z.looseObject({ _id: idOf('Workouts'), ...content, ...envelope })
export type Workout = Shape<typeof workoutShape>

/** The copy on a client's calendar or in a program; once it was done, with its results. */
export const workoutCopy = z.object({
  _id: mentioned.optional(),
  ...content,
  ...envelope,
  /** The first is the photo of the result. */
  images: list(mentioned, 10).optional(),
  resultGeneral: z
    .object({
      comments: text().optional(),
      /** The effort, from 1 to 10. */
      rpe: count.optional(),
      time: z.object({ hours: count, minutes: count, seconds: count }).partial().optional(),
      /** How much of it was done, as a percentage. */
      compliance: z.number().optional(),
    })
    .optional(),
})
export type WorkoutCopy = Shape<typeof workoutCopy>

/** As somebody plans them, without the numbers that were noted where they are copied from. */
const plannedItem = z.discriminatedUnion('type', [
  simpleItem.omit({ result: true }),
  superset.extend({ supersetExercises: list(supersetMember.omit({ result: true }), MOST_MEMBERS) }),
  restItem,
  block,
])
const planned = { ...content, exercises: list(plannedItem, MOST_ITEMS) }
/**
 * The copy as it is sent: neither photo nor result is planned with it. What it was copied from opens for whoever looks after
 * somebody who has it.
 */
export const plannedCopy = workoutCopy
  .omit({ images: true, resultGeneral: true })
  .extend({ ...planned, _id: copiedFrom('Workouts').optional() })

/** What the editor holds. */
const workoutContent = upTo(LONGEST_WORKOUT, z.object(planned))
export type WorkoutContent = Shape<typeof workoutContent>

/** What the edit began with: of that, what is sent unchanged stays as others may have made it meanwhile. */
const start = added(workoutContent)

const plannedWorkout = z.object({ title: name, workout: upTo(LONGEST_WORKOUT, plannedCopy) })
/** What was changed in one workout of a client's calendar changes in all of its name, from a day on. */
const laterEvents = z.object({
  _clientId: idOf('Clients'),
  /** The name that they have had so far. */
  _workoutName: text(),
  _date: moment,
  _day: day.optional(),
  /** The edited one, which its id tells from others of the same name. */
  _calEventUpdated: plannedWorkout.extend({ _id: added(idOf('CalEvents')) }),
})

export const methods = {
  /** Both store the workout where the owner's settings want it: the answer tells where. */
  addWorkoutPrivate: method('team', [workoutContent], saved),
  addWorkoutToValidate: method('team', [workoutContent], saved),
  updateWorkout: method('team', [workoutContent, idOf('Workouts'), start], saved),
  updateWorkoutReturnValidation: method('team', [workoutContent, idOf('Workouts'), start], saved),
  /** Changes what still waits. */
  updateWorkoutToValidate: method('team', [workoutContent, idOf('ItemsToValidate'), start], done),
  validateWorkout: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeWorkout: method('team', [idOf('Workouts'), versionRead], done),
  /** Gives the copy's id. */
  duplicateWorkout: method('team', [idOf('Workouts')], id),
  /** What a client has not done yet of the workout with this name, from the day of a moment on, the earliest first. */
  futureWorkoutEventToClient: method(
    'team',
    [idOf('Clients'), text(), moment, day.optional()],
    z.array(z.object({ _id: id, date: moment })),
  ),
  /** Gives how many have changed: others of the same name stay as they are. */
  updateFutureEventToClient: method('team', [laterEvents, added(plannedWorkout)], z.number()),
}

export const publications = {
  allWorkouts: listOf('Workouts'),
  /** The names of the team's library, with what the platform shares. */
  workoutNames: publication('team', [], ['Workouts']),
  workoutById: publication('team', [idOf('Workouts')], ['Workouts']),
}
