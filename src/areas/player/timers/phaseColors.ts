/** The color of each phase of a timer. */
export const PHASE_COLORS = { prepare: '#ffcb66', run: '#27c24c', work: '#27c24c', rest: '#f05050' } as const
