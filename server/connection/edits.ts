/**
 * Saves edits without overwriting the changes of other users. The page sends two versions of the document: as it was
 * when the user began to edit it, and as the user has changed it. Only the difference between these versions is
 * applied. If another user has changed the same part since the edit began, the edit is refused.
 */
import { mergeEdit, type Conflict } from '@/both/edits'
import { refuse } from '../rights/refuse'

const refuseConflict = () => refuse('changedMeanwhile')

/**
 * Applies an edit of a whole document. In this example, `start` is the workout as it was when the user began to edit
 * it, and `workout` is the workout as the user has changed it:
 *
 *     db.Workouts.change(workoutId, stored => applyEdit(stored, start, workout))
 *
 * Changes by other users stay. So do fields that are missing in `start` and `edited`, such as the id, the owner, and
 * fields that the caller may not read. If the caller and another user have changed the same part, `settle` returns the
 * value to store. By default, it refuses the edit.
 */
export const applyEdit = <T extends object>(
  stored: T,
  start: object,
  edited: object,
  settle: (conflict: Conflict) => unknown = refuseConflict,
) => Object.assign(stored, mergeEdit(stored, start, edited, settle))

/**
 * Applies an edit of a single value, and returns the value to store. `start` is the value from which the user started.
 * Without it, the new value always replaces the stored one.
 */
export const applyChange = <T>(stored: T, start: T | undefined, value: T): T =>
  start === undefined
    ? value
    : mergeEdit({ value: stored }, { value: start }, { value }, refuseConflict).value

type Fields<T> = { [Field in keyof T]?: T[Field] }

/**
 * Applies edits of single fields, and returns the values to store. Fields that are missing in `changes` stay as they
 * are. Without `start`, the new values replace the stored ones.
 */
export function applyChanges<T extends object, Changes extends Fields<T>>(
  stored: T,
  start: Fields<T> | undefined,
  changes: Changes,
  settle?: (conflict: Conflict) => unknown,
): Changes {
  const given = (Object.keys(changes) as (keyof T)[]).filter(field => changes[field] !== undefined)
  const only = (fields: Fields<T>) => Object.fromEntries(given.map(field => [field, fields[field]]))
  return applyEdit(only(stored), only(start ?? stored), only(changes), settle) as Changes
}
