import type { SessionType, SessionTypeCopy } from '@/both/contract/sessionTypes'
import { SessionTypes } from '@/collections'
import { getSessionTypeName } from '@/core/helpers/lang'

/** The color of items without a type, or whose type was deleted. */
export const NO_TYPE_COLOR = 'bg-calendar-clients-session'

/** The current color of the type. The color in the copy may be outdated. */
export const colorOfType = (copy?: Pick<SessionTypeCopy, '_id'>) =>
  (copy && SessionTypes.findOne(copy._id)?.color) ?? NO_TYPE_COLOR

/** The name of the type in the user's language. */
export const nameOfType = ({ name }: Pick<SessionType, 'name'>) =>
  typeof name === 'string' ? name : (getSessionTypeName(name) ?? '')

/** The copy of a type that is stored with an item. */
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

/** Returns the name of the chosen type as the title, unless the user has typed a title. */
export const titleWith = (title: string, before?: SessionTypeCopy, chosen?: SessionTypeCopy) =>
  chosen && (!title.trim() || (before && title === nameOfType(before))) ? nameOfType(chosen) : title
