export const MAX_NAME_LENGTH = 24

/** The available colors. Number 3 has the CSS class "type-custom_3". */
export const TYPE_COLORS = [1, 2, 3, 4, 5, 6, 7, 8, 9] as const
export type TypeColor = `type-custom_${(typeof TYPE_COLORS)[number]}`
