import type { Exercise, ExerciseContent } from '@/both/contract/exercises'
import { isSame } from '@/both/edits'
import { isRecord } from '@/both/frozen'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { forTeam, teamOf } from '../../connection/rights'
import { db } from '../../store/store'
import {
  addToLibrary,
  approve,
  changeInLibrary,
  changeWaiting,
  editableItem,
  removeFromLibrary,
} from '../library'
import { allPictures, picturesOf } from './pictures'
import { findExercises } from './search'
import { recountTags, tagsOf } from './tags'
import { markAsRemoved, workoutsWith } from './workouts'

export const methods = defineMethods({
  addExercisePrivate: add,
  addExerciseToValidate: add,
  updateExercise: update,
  updateExerciseReturnValidation: update,
  updateExerciseToValidate(caller, exercise, _id, _changedTags, start) {
    changeWaiting(caller, 'Exercises', _id, draft => write(draft, exercise, start))
  },
  validateExercise(caller, _id) {
    const before = db.Exercises.findOne(_id)
    approve(caller, 'Exercises', _id)
    recountTags(teamOf(caller), [before, db.Exercises.findOne(_id)].flatMap(tagsOf))
  },
  removeExercise(caller, _id) {
    const exercise = editableItem(caller, 'Exercises', _id)
    removeFromLibrary(caller, 'Exercises', _id)
    recountTags(teamOf(caller), tagsOf(exercise))
  },
  checklWorkoutsByExerciseId: (caller, _id) => workoutsWith(teamOf(caller), _id).map(({ name }) => name),
  updateExercisesInWorkouts(caller, _id) {
    markAsRemoved(teamOf(caller), _id)
  },
})

function add(caller: Caller, exercise: ExerciseContent) {
  const saved = addToLibrary(caller, 'Exercises', exercise)
  if (!saved.waits) recountTags(teamOf(caller), exercise.tags.default ?? [])
  return saved
}

function update(
  caller: Caller,
  exercise: ExerciseContent,
  _id: string,
  changedTags: readonly string[],
  start?: ExerciseContent,
) {
  const saved = changeInLibrary(caller, 'Exercises', _id, draft => write(draft, exercise, start))
  if (!saved.waits) recountTags(teamOf(caller), changedTags)
  return saved
}

type Texts = { [language: string]: unknown }

/** The texts of one language take their place beside the others; the default stays when it speaks another one. */
const joinLanguages = (stored: unknown, { default: text, ...own }: Texts) => {
  const before: Texts = isRecord(stored) ? stored : { default: stored }
  const [language = ''] = Object.keys(own)
  const isItsOwn = before.default === undefined || isSame(before.default, before[language])
  return { ...before, ...own, default: isItsOwn ? text : before.default }
}

const TEXTS = ['name', 'description', 'tags'] as const

function write(
  draft: Exercise,
  { url, images, thumbnailUrl, ...texts }: ExerciseContent,
  start?: ExerciseContent,
) {
  for (const field of TEXTS) {
    if (start && isSame(start[field], texts[field])) continue
    Object.assign(draft, { [field]: joinLanguages(draft[field], texts[field]) })
  }
  const isSameMedia = start && isSame([start.url, start.images], [url, images])
  if (!isSameMedia) Object.assign(draft, { url, images, thumbnailUrl })
}

export const publications = definePublications({
  allExercises: (caller, limit, search, shared, tags, andOr, language) =>
    forTeam(caller, team => {
      const { found, count } = findExercises(team, { search, shared, tags, andOr, language }, limit)
      const Images = db.Images.find({ _id: { $in: picturesOf(found) } })
      return { Exercises: found, Images, counts: { allExercisesCount: count } }
    }),
  allExercisesImages: ({ teamId }) => (teamId ? { Images: allPictures(teamId) } : {}),
  exercisesImagesById: (caller, ids) => forTeam(caller, team => ({ Images: allPictures(team, ids) })),
})
