import { z } from 'zod'
import {
  addedLater,
  day,
  done,
  id,
  idOf,
  list,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'
import { itemFields, inOneLanguage, localText, saved, versionRead } from './library'
import { itemResult } from './workouts'

export const exerciseShape = z.looseObject({
  _id: idOf('Exercises'),
  name: localText,
  description: localText.optional(),
  /** The tags in lower case, by language. */
  tags: z.record(z.string(), z.array(z.string())).optional(),
  /** The address of a video. An exercise has either a video, or pictures, or neither. */
  url: z.union([z.string(), z.literal(false)]).optional(),
  /** The ids of up to three pictures. */
  images: z.union([z.array(z.string()), z.literal(false)]).optional(),
  thumbnailUrl: z.string().optional(),
  ...itemFields,
})
export type Exercise = Shape<typeof exerciseShape>

/** The id of a picture. Everybody who knows the id may see the picture. */
const fileId = text(64)

/** The content that the editor sends. Each text is sent twice: in the language of the user, and as `default`. */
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
/** The exercise as it was when the user began to edit it. Needed to merge changes by other users. */
const start = addedLater(exerciseContent)

/** The result of an exercise in a past workout. */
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
  /** Both methods save the exercise in the library or, if the owner has to approve it, submit it for approval. */
  addExercisePrivate: method('team', [exerciseContent], saved),
  addExerciseToValidate: method('team', [exerciseContent], saved),
  updateExercise: method('team', [exerciseContent, idOf('Exercises'), changedTags, start], saved),
  updateExerciseReturnValidation: method(
    'team',
    [exerciseContent, idOf('Exercises'), changedTags, start],
    saved,
  ),
  /** Changes an exercise that waits for approval. */
  updateExerciseToValidate: method(
    'team',
    [exerciseContent, idOf('ItemsToValidate'), changedTags, start],
    done,
  ),
  validateExercise: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  /** Deletes an exercise from the library. It stays in workouts, marked as `removed`. */
  removeExercise: method('team', [idOf('Exercises'), versionRead], done),
  /** Returns the name of each workout that contains the exercise. */
  checklWorkoutsByExerciseId: method('team', [idOf('Exercises')], z.array(z.string())),
  /**
   * Returns a client's past results of an exercise, newest first. The exercise id may have a suffix, as it does in
   * workouts. Clients leave out the second argument.
   */
  getExerciseHistory: method(
    ['client', 'team'],
    [idOf('Exercises'), idOf('Clients').optional()],
    z.array(exerciseRecord),
  ),
}

export const publications = {
  /**
   * The exercises of the library, sorted by name, with their pictures. Arguments: the maximum number, a part of the
   * name, whether to include the platform's exercises, the tags, whether an exercise needs one or all of them, and the
   * user's language.
   */
  allExercises: publication(
    'team',
    [
      addedLater(z.int().min(0).max(5000), 24),
      addedLater(text(200), ''),
      addedLater(z.boolean(), false),
      addedLater(list(text(100), 100), []),
      addedLater(z.enum(['or', 'and']), 'or'),
      text(10).optional(),
    ],
    ['Exercises', 'Images'],
    ['allExercisesCount'],
  ),
  exercisesById: publication('team', [list(idOf('Exercises'), 500)], ['Exercises', 'Images']),
  /** Pictures of exercises. Clients can subscribe, too, because their workouts show these pictures. */
  exercisesImagesById: publication('signedIn', [list(idOf('Images'), 5000)], ['Images']),
}
