import type { SessionTypeCopy } from './contract/sessionTypes'

export const MAX_NAME_LENGTH = 24

/** The available colors. Number 3 has the CSS class "type-custom_3". */
export const TYPE_COLORS = [1, 2, 3, 4, 5, 6, 7, 8, 9] as const
export type TypeColor = `type-custom_${(typeof TYPE_COLORS)[number]}`

/**
 * Returns the copy of a session type that sessions, offers and vouchers store. With `satisfies`, the compiler reports
 * missing fields, also optional ones.
 */
export const copyType = ({ _id, name, color }: SessionTypeCopy): SessionTypeCopy =>
  ({ _id, name, color }) satisfies Record<keyof SessionTypeCopy, unknown>
