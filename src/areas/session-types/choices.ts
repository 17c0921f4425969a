import type { SessionType, SessionTypeCopy } from '@/both/contract/sessionTypes'
import { SessionTypes } from '@/collections'
import { getSessionTypeName } from '@/core/helpers/lang'

/** The CSS class for sessions without a type, and for sessions whose type was deleted. */
export const NO_TYPE_COLOR = 'bg-calendar-clients-session'

/** Returns the CSS class with the current color of a session type. The color in `copy` may be outdated. */
export const colorOfType = (copy?: Pick<SessionTypeCopy, '_id'>) =>
  (copy && SessionTypes.findOne(copy._id)?.color) ?? NO_TYPE_COLOR

/** Returns the name of the type in the user's language. */
export const nameOfType = ({ name }: Pick<SessionType, 'name'>) =>
  typeof name === 'string' ? name : (getSessionTypeName(name) ?? '')

export const typeOption = (type: SessionType | SessionTypeCopy) => ({
  value: type._id,
  label: nameOfType(type),
  dot: colorOfType(type),
})

/**
 * Returns the title of a session after its type was chosen: the name of the type, unless the user has typed another
 * title. `before` is the previous type.
 */
export const titleAfterTypeChange = (title: string, before?: SessionTypeCopy, chosen?: SessionTypeCopy) =>
  chosen && (!title.trim() || (before && title === nameOfType(before))) ? nameOfType(chosen) : title
