import { isFile, isRecord } from './frozen'
import { isEqual } from './selector'

/** Whether all fields of `part` have the same values in `whole`. */
export const matchesPart = (whole: unknown, part: unknown): boolean => {
  if (isRecord(whole) && isRecord(part))
    return Object.keys(part).every(key => matchesPart(whole[key], part[key]))
  if (Array.isArray(whole) && Array.isArray(part))
    return whole.length === part.length && part.every((member, index) => matchesPart(whole[index], member))
  return isFile(whole) ? whole === part : isEqual(whole, part)
}
/** Compares two values deeply. A missing field equals an undefined one. */
export const isSame = (one: unknown, other: unknown) => matchesPart(one, other) && matchesPart(other, one)
