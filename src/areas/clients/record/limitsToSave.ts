/**
 * Returns the monthly limit of messages (-1: no limit) and the number of messages left. `pending` is undefined for
 * clients who had no limit before. These clients start with all messages left.
 */
export const limitsToSave = (limit: number, pending = Math.max(0, limit)) => [limit, pending] as const
