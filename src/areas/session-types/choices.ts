import type { SessionType, SessionTypeCopy } from '@/both/contract/sessionTypes'
import { SessionTypes } from '@/collections'
import { getSessionTypeName } from '@/core/helpers/lang'

/** Of a type that was deleted, or of none. */
export const NO_TYPE_COLOR = 'bg-calendar-clients-session'

/** A copy shows its type's present colour. */
export const colorOfType = (copy?: Pick<SessionTypeCopy, '_id'>) =>
  (copy && SessionTypes.findOne(copy._id)?.color) ?? NO_TYPE_COLOR

export const nameOfType = ({ name }: Pick<SessionType, 'name'>) =>
  typeof name === 'string' ? name : (getSessionTypeName(name) ?? '')

/** What an item keeps of its type. */
export const copyOfType = ({ _id, name, color }: SessionType | SessionTypeCopy): SessionTypeCopy => ({
  _id,
  name,
  color,
})

export const typeOption = (type: SessionType | SessionTypeCopy) => ({
  value: type._id,
  label: nameOfType(type),
  dot: colorOfType(type),
})

/** Whoever has chosen a type has mostly said the title as well: it follows the type until somebody writes another. */
export const titleWith = (title: string, before?: SessionTypeCopy, chosen?: SessionTypeCopy) =>
  chosen && (!title.trim() || (before && title === nameOfType(before))) ? nameOfType(chosen) : title
