/** The number of people that a list shows at first, and that its button adds. */
export const PAGE_SIZE = 20
