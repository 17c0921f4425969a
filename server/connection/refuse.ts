import type { Refusal } from '@/both/messages'

export class Refused extends Error {
  constructor(
    readonly code: string,
    readonly reason: string,
  ) {
    super(reason)
  }
}

/** Ends a method or publication with a code for the page and a reason for people. */
export const refuse = (code: string, reason: string): never => {
  throw new Refused(code, reason)
}

/** What the caller may know of an error; anything that was not meant for people goes to the log instead. */
export const refusalOf = (error: unknown, name: string): Refusal => {
  if (error instanceof Refused) return { code: error.code, reason: error.reason }
  console.error(`${name} failed:`, error)
  return { code: 'failed', reason: 'Algo ha ido mal. Inténtalo de nuevo en un momento.' }
}
