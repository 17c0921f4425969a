const wholeNumber = (text: string | number) => Math.max(-1, Number.parseInt(String(text)))

/**
 * The monthly limit and the messages left, as typed: -1 and anything below stand for no limit. Who had no limit
 * so far starts with all messages left.
 */
export const typedLimits = (limit: string | number, pending: string | number | undefined) => {
  const numLimitChat = wholeNumber(limit)
  const msgPendingSend = pending === undefined ? Math.max(0, numLimitChat) : wholeNumber(pending)
  return [numLimitChat, msgPendingSend] as const
}
