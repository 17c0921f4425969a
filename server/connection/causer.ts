import type { Caller } from './caller'

let causer: Caller | undefined

/** What happens in here, mails included, is this caller's doing. There is no waiting in it. */
export function causedBy<T>(caller: Caller, work: () => T): T {
  causer = caller
  try {
    return work()
  } finally {
    causer = undefined
  }
}

/** Nobody causes what falls due by itself. */
export const presentCauser = () => causer
