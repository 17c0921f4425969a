import { mergeEdit, type Clash } from '@/both/edits'
import { refuse } from './refuse'

const changedMeanwhile = () =>
  refuse('changedMeanwhile', 'Otra persona ha cambiado lo mismo mientras tanto. Lo tuyo no se ha guardado.')

/**
 * For methods that take a whole document, which the page sends with the version that it started with:
 *
 *     db.Workouts.change(workoutId, stored => applyEdit(stored, start, workout))
 *
 * Only the difference is applied, so that what others have changed meanwhile stays, and what the caller may not
 * read; whoever has changed the same as others is refused. Both versions hold what the contract lists, which is
 * the content alone: id, owner and team stay as they are stored.
 */
export const applyEdit = <T extends object>(
  stored: T,
  start: object,
  edited: object,
  settle: (clash: Clash) => unknown = changedMeanwhile,
) => Object.assign(stored, mergeEdit(stored, start, edited, settle))

/** For methods that take one value. Without a `start` nothing is compared. */
export const applyChange = <T>(stored: T, start: T | undefined, value: T): T =>
  start === undefined
    ? value
    : mergeEdit({ value: stored }, { value: start }, { value }, changedMeanwhile).value

type Fields<T> = { [Field in keyof T]?: T[Field] }

/**
 * For methods that take single fields: gives what is to be stored of the `changes`. Those that are absent change
 * nothing, and without a `start` nothing is compared.
 */
export function applyChanges<T extends object, Changes extends Fields<T>>(
  stored: T,
  start: Fields<T> | undefined,
  changes: Changes,
  settle?: (clash: Clash) => unknown,
): Changes {
  const given = (Object.keys(changes) as (keyof T)[]).filter(field => changes[field] !== undefined)
  const only = (fields: Fields<T>) => Object.fromEntries(given.map(field => [field, fields[field]]))
  return applyEdit(only(stored), only(start ?? stored), only(changes), settle) as Changes
}
