import { Refused, type Refusal } from '@/both/messages'
import { DateOutOfRange, TransactionTooLarge } from '../store/store'
import { now } from '../time/clock'

export { Refused }

/** Stops a method or publication. The page reads `code`, people read `reason`. */
export const refuse = (code: string, reason: string): never => {
  throw new Refused(code, reason)
}

export const BAD_DATE = 'Aquí hay una fecha demasiado lejana. Revísala.'

/** Refuses the call if this time, in ms, has not come yet. */
export function refuseUntil(moment: number) {
  const wait = Math.ceil((moment - now().getTime()) / 1000)
  if (wait <= 0) return
  throw new Refused('tooManyAttempts', `Demasiados intentos. Vuelve a probar en ${wait} s.`, { wait })
}

/**
 * Returns what the caller may know about an error. An unexpected error is logged, and the caller gets a general text.
 */
export const refusalOf = (error: unknown, name: string): Refusal => {
  if (error instanceof Refused) return { code: error.code, reason: error.reason, ...error.more }
  if (error instanceof DateOutOfRange) return { code: 'badDate', reason: BAD_DATE }
  if (error instanceof TransactionTooLarge)
    return { code: 'tooMuchNew', reason: 'Es demasiado de una vez. Elige menos días o menos personas.' }
  console.error(`${name} failed:`, error)
  return { code: 'failed', reason: 'Algo ha ido mal. Inténtalo de nuevo en un momento.' }
}
