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
 * Connects an account at an outside service (OAuth). The user gives permission on a page of the service, which then
 * sends the user back with a `code`. `awaited` stores the random `state` of our request. A `code` that comes with
 * another `state` is not used.
 */
export const authorisation = (awaited: SessionKey<string>) => {
  /** Reads the `code` from the page's address, and removes it there, so that a reload does not use it again. */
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
    /** Returns what the request to the service needs: a new `state`, and the address to send the user back to. */
    begin() {
      const state = randomId() + randomId()
      awaited.set(state)
      return { state, here: withoutAnswer(location.href) }
    },
    /**
     * Call this in the screen to which the service sends the user back. `redeem` gets the `code`. `tellStrange` is
     * called instead if the `code` belongs to another request.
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
