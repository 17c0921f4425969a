/** What each phase is drawn in, in the ring and in the strip. */
export const COLORS = { prepare: '#ffcb66', run: '#27c24c', work: '#27c24c', rest: '#f05050' } as const
