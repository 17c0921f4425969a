/**
 * Returns the monthly limit and the messages left. A limit of -1 means no limit. A client who had no limit before
 * starts with all messages left.
 */
export const typedLimits = (limit: number, pending = Math.max(0, limit)) => [limit, pending] as const
