/** The monthly limit and the messages left; -1 stands for no limit. Who had none so far starts with all messages left. */
export const typedLimits = (limit: number, pending = Math.max(0, limit)) => [limit, pending] as const
