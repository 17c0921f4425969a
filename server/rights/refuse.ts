import { Refused, type Refusal } from '@/both/messages'
import { DateOutOfRange, TransactionTooLarge } from '../store/store'
import { now } from '../time/clock'

export { Refused }

/** Refuses a call or subscription with an error. Pages act on `code`, and users read `reason`. */
export const refuse = (code: string, reason: string): never => {
  throw new Refused(code, reason)
}

export const BAD_DATE = 'Aquí hay una fecha demasiado lejana. Revísala.'

/** Refuses the call until `moment`, which is in ms since 1970. */
export function refuseUntil(moment: number) {
  const wait = Math.ceil((moment - now().getTime()) / 1000)
  if (wait <= 0) return
  throw new Refused('tooManyAttempts', `Demasiados intentos. Vuelve a probar en ${wait} s.`, { wait })
}

/**
 * Returns the part of an error that the caller may see. An unexpected error is logged, and the caller gets a general
 * text.
 */
export const refusalOf = (error: unknown, name: string): Refusal => {
  if (error instanceof Refused) return { code: error.code, reason: error.reason, ...error.more }
  if (error instanceof DateOutOfRange) return { code: 'badDate', reason: BAD_DATE }
  if (error instanceof TransactionTooLarge)
    return { code: 'tooMuchNew', reason: 'Es demasiado de una vez. Elige menos días o menos personas.' }
  console.error(`${name} failed:`, error)
  return { code: 'failed', reason: 'Algo ha ido mal. Inténtalo de nuevo en un momento.' }
}
