/** The library exercise behind an item's id, which carries a suffix where the exercise stands more than once. */
export const exerciseOf = (itemId: string) => itemId.split('_')[0]!
