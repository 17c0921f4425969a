import { watch } from 'vue'
import { randomId } from '@/both/ids'
import { router } from './routing'
import type { SessionKey } from './session'
import { professional } from './whoAmI'

/** The query parameters that an outside service adds when it sends the user back. */
const ANSWER_PARAMETERS = ['code', 'state', 'error', 'error_description', 'scope']

const withoutAnswerParameters = (address: string) => {
  const url = new URL(address)
  for (const name of ANSWER_PARAMETERS) url.searchParams.delete(name)
  return url.href
}

/**
 * Connects an account at an outside service (OAuth). The user gives permission on a page of the service, which then
 * sends the user back with a `code`. `storedState` stores the random `state` of our request. A `code` that comes with
 * another `state` is not used.
 */
export const createOAuthFlow = (storedState: SessionKey<string>) => {
  /** Reads the `code` from the page's address, and removes it there, so that a reload does not use it again. */
  const takeCode = () => {
    const { code, state } = router.currentRoute.value.query
    if (!code && !state) return {}
    const expectedState = storedState.value
    storedState.clear()
    const { pathname, search, hash } = new URL(withoutAnswerParameters(location.href))
    void router.replace(pathname + search + hash)
    const isOurs = !!expectedState && state === expectedState
    return {
      code: isOurs && typeof code === 'string' ? code : undefined,
      isFromOtherRequest: !!code && !isOurs,
    }
  }
  return {
    /** Returns what the request to the service needs: a new `state`, and the address to send the user back to. */
    begin() {
      const state = randomId() + randomId()
      storedState.set(state)
      return { state, returnAddress: withoutAnswerParameters(location.href) }
    },
    /**
     * Call this in the screen to which the service sends the user back. `redeem` gets the `code`. `onOtherRequest` is
     * called instead if the `code` belongs to another request.
     */
    finish: (redeem: (code: string) => unknown, onOtherRequest?: () => unknown) =>
      watch(
        () => !!professional.value,
        isKnown => {
          if (!isKnown) return
          const { code, isFromOtherRequest } = takeCode()
          if (code) void redeem(code)
          else if (isFromOtherRequest) void onOtherRequest?.()
        },
        { immediate: true },
      ),
  }
}
