import { now } from '../../clock'
import { refuse } from '../../connection/refuse'

const FREE_ATTEMPTS = 5
const LONGEST_WAIT = 15 * 60_000
const MOST_REMEMBERED = 10_000

const failures = new Map<string, { count: number; waitUntil: number }>()

/**
 * Counts an attempt before its outcome is known, so that many at once do not slip through. After a few
 * failures each further attempt has to wait, twice as long every time.
 */
export function countAttempt(key: string) {
  const time = now().getTime()
  const { count, waitUntil } = failures.get(key) ?? { count: 0, waitUntil: 0 }
  const seconds = Math.ceil((waitUntil - time) / 1000)
  if (seconds > 0) refuse('tooManyAttempts', `Demasiados intentos. Vuelve a probar en ${seconds} s.`)
  const wait = count < FREE_ATTEMPTS ? 0 : Math.min(1000 * 2 ** (count - FREE_ATTEMPTS), LONGEST_WAIT)
  failures.delete(key)
  failures.set(key, { count: count + 1, waitUntil: time + wait })
  if (failures.size > MOST_REMEMBERED) failures.delete(failures.keys().next().value!)
}

export const forgetAttempts = (key: string) => failures.delete(key)
