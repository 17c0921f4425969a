/**
 * The monthly limit and the messages left as they are stored, where -1 stands for no limit. Who had none so far starts
 * with all messages left.
 */
export const typedLimits = (limit = -1, pending = limit) => [limit, limit < 0 ? 0 : pending] as const
