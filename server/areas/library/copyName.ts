import type { Caller } from '../../rights/caller'
import { db } from '../../store/store'

const ENDINGS = { es: ' - copia', en: ' - copy' } as const

/** Returns the end of the name of a copy, in the caller's language. */
export const endOfCopyName = ({ userId = '' }: Pick<Caller, 'userId'>) =>
  ENDINGS[db.Users.findOne(userId)?.profile?.language ?? 'es']

/** The maximum length of a name. With a longer name, the copy could not be edited. */
const LONGEST_NAME = 200

/**
 * Returns the name for a copy: "Fuerza - copia", then "Fuerza - copia 2", even if the original is a copy itself.
 * `taken` are the names that are already in use.
 */
export function nameOfCopy(caller: Pick<Caller, 'userId'>, name: string, taken: readonly string[]) {
  const names = new Set(taken.map(other => other.trim().toLowerCase()))
  const original = name.replace(/ - (copia|copy)( \d+)?$/, '')
  const ending = endOfCopyName(caller)
  const endings = [ending, ...taken.map((_, at) => `${ending} ${at + 2}`)]
  const copies = endings.map(end => original.slice(0, LONGEST_NAME - end.length) + end)
  return copies.find(copy => !names.has(copy.toLowerCase()))!
}
