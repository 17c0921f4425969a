import { z } from 'zod'
import { added, day, done, id, idOf, list, method, moment, publication, text, type Shape } from './define'
import { envelope, inOneLanguage, localText, saved, versionRead } from './library'
import { itemResult } from './workouts'

export const exerciseShape = z.looseObject({
  _id: idOf('Exercises'),
  name: localText,
  description: localText.optional(),
  /** In lower case, for each language. */
  tags: z.record(z.string(), z.array(z.string())).optional(),
  /** A video's address; an exercise has this, or pictures, or neither. */
  url: z.union([z.string(), z.literal(false)]).optional(),
  /** Up to three. */
  images: z.union([z.array(z.string()), z.literal(false)]).optional(),
  thumbnailUrl: z.string().optional(),
  ...envelope,
})
export type Exercise = Shape<typeof exerciseShape>

/** Whoever knows a file's id may read the file. */
const fileId = text(64)

/** What the dialog holds, with its texts in one language and as `default`. */
const exerciseContent = z.object({
  name: inOneLanguage(text(200)),
  description: inOneLanguage(text()),
  tags: inOneLanguage(list(text(100), 50)),
  url: z.union([text(2000), z.literal(false)]),
  images: z.union([list(fileId, 3), z.literal(false)]),
  thumbnailUrl: text(2000).optional(),
})
export type ExerciseContent = Shape<typeof exerciseContent>

const changedTags = list(text(100), 100)
/** What the edit began with: of that, what is sent unchanged stays as others may have made it meanwhile. */
const start = added(exerciseContent)

/** The exercise as it was recorded in one workout of the past. */
const exerciseRecord = z.object({
  calEventId: id,
  calEventDate: moment,
  day: day.optional(),
  calEventTitle: z.string(),
  calEventsResult: z.looseObject({ rpe: z.union([z.string(), z.number()]).optional() }).optional(),
  exerciseSets: z.union([z.string(), z.number()]),
  exerciseTarget: z.string(),
  exerciseRest: z.string(),
  exerciseNotes: z.string().optional(),
  exerciseResult: itemResult,
})
export type ExerciseRecord = Shape<typeof exerciseRecord>

export const methods = {
  /** Both store the exercise where the owner's settings want it: the answer tells where. */
  addExercisePrivate: method('team', [exerciseContent], saved),
  addExerciseToValidate: method('team', [exerciseContent], saved),
  updateExercise: method('team', [exerciseContent, idOf('Exercises'), changedTags, start], saved),
  updateExerciseReturnValidation: method(
    'team',
    [exerciseContent, idOf('Exercises'), changedTags, start],
    saved,
  ),
  /** Changes what still waits. */
  updateExerciseToValidate: method(
    'team',
    [exerciseContent, idOf('ItemsToValidate'), changedTags, start],
    done,
  ),
  validateExercise: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  /** Marks it, too, in the workouts that hold it. */
  removeExercise: method('team', [idOf('Exercises'), versionRead], done),
  /** The names of the workouts that hold the exercise, one for each. */
  checklWorkoutsByExerciseId: method('team', [idOf('Exercises')], z.array(z.string())),
  /** The newest first. An id of a workout's item may carry its suffix; clients leave out whose it is. */
  getExerciseHistory: method(
    ['client', 'team'],
    [idOf('Exercises'), idOf('Clients').optional()],
    z.array(exerciseRecord),
  ),
}

export const publications = {
  /**
   * How many at most, what the name holds, whether the platform's are wanted too, the tags, whether one of them
   * is enough, and the reader's language. They come by their names, with their pictures.
   */
  allExercises: publication(
    'team',
    [
      added(z.int().min(0).max(5000), 24),
      added(text(200), ''),
      added(z.boolean(), false),
      added(list(text(100), 100), []),
      added(z.enum(['or', 'and']), 'or'),
      text(10).optional(),
    ],
    ['Exercises', 'Images'],
    ['allExercisesCount'],
  ),
  exercisesById: publication('team', [list(idOf('Exercises'), 500)], ['Exercises', 'Images']),
  /** Those of the library's pictures that a screen shows, also for clients, whose workouts hold them. */
  exercisesImagesById: publication('signedIn', [list(idOf('Images'), 5000)], ['Images']),
}
