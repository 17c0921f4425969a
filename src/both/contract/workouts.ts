import { z } from 'zod'
import { done, id, idOf, list, method, publication, text, type Shape } from './define'
import { envelope, saved } from './library'

/** As typed; the number 1 when the field was emptied. */
const count = z.union([z.number(), z.string()])
const itemStatus = z.enum(['pending', 'completed', 'missed']).optional()
/** One entry for each series, as typed. */
export const itemResult = z
  .looseObject({
    sets: list(z.looseObject({ reps: z.string().optional(), weight: z.string().optional() }), 100),
  })
  .optional()
const pictures = z.union([list(z.string(), 10), z.literal(false)]).optional()
const address = z.union([z.string(), z.literal(false)]).optional()

const simpleItem = z.looseObject({
  type: z.literal('simple'),
  /** The exercise's id; from its second place in the list on followed by "_" and a number. */
  exerciseId: z.string(),
  name_provisional: z.string(),
  url_provisional: address,
  images_provisional: pictures,
  thumbnailUrl: z.string().optional(),
  sets: count,
  target: z.string(),
  /** In seconds. */
  rest: z.string(),
  notes: z.string(),
  status: itemStatus,
  /** The exercise has left the library. */
  removed: z.boolean().optional(),
  result: itemResult,
})

const supersetMember = z.looseObject({
  supersetExerciseId: z.string(),
  supersetName_provisional: z.string(),
  supersetUrl_provisional: address,
  supersetImages_provisional: pictures,
  supersetThumbnailUrl: z.string().optional(),
  supersetTarget: z.string(),
  supersetRest: z.string(),
  supersetNotes: z.string().optional(),
  removed: z.boolean().optional(),
  result: itemResult,
})

const superset = z.looseObject({
  type: z.literal('superset'),
  exerciseId: z.string(),
  rounds: count,
  supersetExercises: list(supersetMember, 50),
  status: itemStatus,
})

const restItem = z.looseObject({
  type: z.literal('rest'),
  exerciseId: z.string(),
  rest: z.string(),
  status: itemStatus,
})

const block = z.looseObject({ type: z.literal('block'), blockId: z.string(), titleBlock: z.string() })

export const workoutItem = z.discriminatedUnion('type', [simpleItem, superset, restItem, block])
export type WorkoutItem = Shape<typeof workoutItem>
export type SimpleItem = Shape<typeof simpleItem>
export type Superset = Shape<typeof superset>
export type SupersetMember = Shape<typeof supersetMember>

const content = {
  name: z.string(),
  description: z.string().optional(),
  /** Without one it is "standard". A simple workout holds exercises with notes, and blocks. */
  mode: z.enum(['standard', 'simple']).optional(),
  exercises: list(workoutItem, 500),
}

export const workoutShape = z.looseObject({ _id: idOf('Workouts'), ...content, ...envelope })
export type Workout = Shape<typeof workoutShape>

/** The copy on a client's calendar or in a program; once it was done, with its results. */
export const workoutCopy = z.looseObject({
  _id: id.optional(),
  ...content,
  ...envelope,
  /** The first is the photo of the result. */
  images: list(z.string(), 10).optional(),
  resultGeneral: z
    .looseObject({
      comments: z.string().optional(),
      /** The effort, from 1 to 10. */
      rpe: count.optional(),
      time: z.looseObject({ hours: count, minutes: count, seconds: count }).partial().optional(),
      /** How much of it was done, as a percentage. */
      compliance: z.number().optional(),
    })
    .optional(),
})
export type WorkoutCopy = Shape<typeof workoutCopy>

/** What the editor holds. */
const workoutContent = z.object({
  ...content,
  name: text(200),
  description: text().optional(),
})
export type WorkoutContent = Shape<typeof workoutContent>

/** What the edit began with: of that, what is sent unchanged stays as others may have made it meanwhile. */
const start = workoutContent.optional()

/** One workout takes the place of another on a client's calendar, from a day on. */
const laterEvents = z.object({
  _clientId: idOf('Clients'),
  /** The name that they have had so far. */
  _workoutName: text(),
  _date: z.date(),
  /** Only these of its fields are taken. */
  _calEventUpdated: z.looseObject({ title: text(200), workout: workoutCopy }),
})

export const methods = {
  /** Both store the workout where the owner's settings want it: the answer tells where. */
  addWorkoutPrivate: method('team', [workoutContent], saved),
  addWorkoutToValidate: method('team', [workoutContent], saved),
  updateWorkout: method('team', [workoutContent, idOf('Workouts'), start], saved),
  updateWorkoutReturnValidation: method('team', [workoutContent, idOf('Workouts'), start], saved),
  /** Changes what still waits. */
  updateWorkoutToValidate: method('team', [workoutContent, idOf('ItemsToValidate'), start], done),
  validateWorkout: method('owner', [idOf('ItemsToValidate')], done),
  removeWorkout: method('team', [idOf('Workouts')], done),
  /** Gives the copy's id. */
  duplicateWorkout: method('team', [idOf('Workouts')], id),
  /** What a client has not done yet of the workout with this name, from a moment on, the earliest first. */
  futureWorkoutEventToClient: method(
    'team',
    [idOf('Clients'), text(), z.date()],
    z.array(z.object({ _id: id, date: z.date() })),
  ),
  updateFutureEventToClient: method('team', [laterEvents], done),
}

export const publications = {
  /** The team's library, with what the platform shares. */
  allWorkouts: publication('team', [], ['Workouts']),
}
