/** How many letters a name may have. */
export const MAX_NAME_LENGTH = 24

/** The numbers of the colours to choose from: the class of the third is "type-custom_3". */
export const TYPE_COLORS = [1, 2, 3, 4, 5, 6, 7, 8, 9] as const
export type TypeColor = `type-custom_${(typeof TYPE_COLORS)[number]}`
