/**
 * Saves edits without overwriting what others have changed in the meantime. The page sends the document as it was when
 * the user began to edit, and as the user has changed it. Only the difference between the two is applied. If others
 * have changed the same part, the edit is refused.
 */
import { mergeEdit, type Conflict } from '@/both/edits'
import { refuse } from './refuse'

const refuseConflict = () =>
  refuse('changedMeanwhile', 'Otra persona ha cambiado lo mismo mientras tanto. Lo tuyo no se ha guardado.')

/**
 * Applies an edit of a whole document. In the example, `start` is the workout as it was when the user began, and
 * `workout` the edited one:
 *
 *     db.Workouts.change(workoutId, stored => applyEdit(stored, start, workout))
 *
 * Changes by others stay, and so do fields that the caller may not read. `start` and `edited` contain only the fields
 * that the contract lists, so id, owner and team stay as they are stored. `settle` returns the value for a part that
 * others have changed, too. Default: refuse the edit.
 */
export const applyEdit = <T extends object>(
  stored: T,
  start: object,
  edited: object,
  settle: (conflict: Conflict) => unknown = refuseConflict,
) => Object.assign(stored, mergeEdit(stored, start, edited, settle))

/** Applies an edit of a single value, and returns the value to store. Without `start`, nothing is compared. */
export const applyChange = <T>(stored: T, start: T | undefined, value: T): T =>
  start === undefined
    ? value
    : mergeEdit({ value: stored }, { value: start }, { value }, refuseConflict).value

type Fields<T> = { [Field in keyof T]?: T[Field] }

/**
 * Applies edits of single fields, and returns the values to store. Fields that are missing in `changes` stay as they
 * are. Without `start`, nothing is compared.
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
