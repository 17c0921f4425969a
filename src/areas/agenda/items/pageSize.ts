/** The number of people that a list shows at first, and that each click on "Show more" adds. */
export const PAGE_SIZE = 20
