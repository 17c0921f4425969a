import { isFile, isRecord } from './frozen'
import { isEqual } from './selector'

/** Whether everything that `part` names is the same in `whole`. */
export const holds = (whole: unknown, part: unknown): boolean => {
  if (isRecord(whole) && isRecord(part)) return Object.keys(part).every(key => holds(whole[key], part[key]))
  if (Array.isArray(whole) && Array.isArray(part))
    return whole.length === part.length && part.every((member, index) => holds(whole[index], member))
  return isFile(whole) ? whole === part : isEqual(whole, part)
}
/** An absent field and an undefined one are the same. */
export const isSame = (one: unknown, other: unknown) => holds(one, other) && holds(other, one)
