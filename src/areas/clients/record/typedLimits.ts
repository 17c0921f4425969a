const wholeNumber = (typed: number) => Math.max(-1, Math.trunc(typed))

/**
 * The monthly limit and the messages left, as typed: -1 and anything below stand for no limit. Who had no limit
 * so far starts with all messages left.
 */
export const typedLimits = (limit: number, pending?: number) => {
  const numLimitChat = wholeNumber(limit)
  const msgPendingSend = pending === undefined ? Math.max(0, numLimitChat) : wholeNumber(pending)
  return [numLimitChat, msgPendingSend] as const
}
