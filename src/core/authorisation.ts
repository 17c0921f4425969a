import { watch } from 'vue'
import { randomId } from '@/both/ids'
import { router } from './routing'
import type { SessionKey } from './session'
import { professional } from './whoAmI'

/** The query parameters that an outside service adds when it sends the user back. */
const ANSWER = ['code', 'state', 'error', 'error_description', 'scope']

const withoutAnswer = (address: string) => {
  const url = new URL(address)
  for (const name of ANSWER) url.searchParams.delete(name)
  return url.href
}

/**
 * Connects an account at an outside service (OAuth): the user gives permission on a page of the service, which then
 * sends the user back with a `code`. `awaited` stores the `state` of our request. An answer with another `state` is
 * ignored.
 */
export const authorisation = (awaited: SessionKey<string>) => {
  /** Returns the code from the address, and removes it there, so that a reload does not use it again. */
  const takeCode = () => {
    const { code, state } = router.currentRoute.value.query
    if (!code && !state) return {}
    const kept = awaited.value
    awaited.clear()
    const { pathname, search, hash } = new URL(withoutAnswer(location.href))
    void router.replace(pathname + search + hash)
    const isOurs = !!kept && state === kept
    return { code: isOurs && typeof code === 'string' ? code : undefined, isStrange: !!code && !isOurs }
  }
  return {
    /** Starts an attempt. Returns a new `state`, and the address to which the service sends the user back. */
    begin() {
      const state = randomId() + randomId()
      awaited.set(state)
      return { state, here: withoutAnswer(location.href) }
    },
    /**
     * For the screens to which the service sends users back. `redeem` gets the code. `tellStrange` is called if the
     * answer belongs to another request.
     */
    finish: (redeem: (code: string) => unknown, tellStrange?: () => unknown) =>
      watch(
        () => !!professional.value,
        isKnown => {
          if (!isKnown) return
          const { code, isStrange } = takeCode()
          if (code) void redeem(code)
          else if (isStrange) void tellStrange?.()
        },
        { immediate: true },
      ),
  }
}
