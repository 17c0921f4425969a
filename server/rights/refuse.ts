import { Refused, type Refusal } from '@/both/messages'
import { DateOutOfRange, TransactionTooLarge } from '../store/store'
import { now } from '../time/clock'

export { Refused }

/**
 * Refuses a call or subscription with an error. Users read the text for `code` in `src/i18n/<language>/refusals.json`.
 * `reason` is only for developers, and for the few codes without a text. Default: `code`.
 */
export const refuse = (code: string, { reason, ...more }: Partial<Omit<Refusal, 'code'>> = {}): never => {
  throw new Refused(code, reason, more)
}

/** Refuses the call until `moment`, which is in ms since 1970. */
export function refuseUntil(moment: number) {
  const wait = Math.ceil((moment - now().getTime()) / 1000)
  if (wait > 0) refuse('tooManyAttempts', { wait })
}

/**
 * Returns the part of an error that the caller may see. An unexpected error is logged, and the caller gets a general
 * error.
 */
export const refusalOf = (error: unknown, name: string): Refusal => {
  if (error instanceof Refused) return { code: error.code, reason: error.reason, ...error.more }
  if (error instanceof DateOutOfRange) return { code: 'badDate', reason: 'badDate' }
  if (error instanceof TransactionTooLarge) return { code: 'tooMuchNew', reason: 'tooMuchNew' }
  console.error(`${name} failed:`, error)
  return { code: 'failed', reason: 'failed' }
}
