import { watch } from 'vue'
import { randomId } from '@/both/ids'
import { router } from './routing'
import type { SessionKey } from './session'
import { professional } from './whoAmI'

/** What an outside service adds to the address when it sends somebody back. */
const ANSWER = ['code', 'state', 'error', 'error_description', 'scope']

const withoutAnswer = (address: string) => {
  const url = new URL(address)
  for (const name of ANSWER) url.searchParams.delete(name)
  return url.href
}

/**
 * Somebody lets the platform use an account at an outside service, on a page of that service. The key remembers what
 * tells the answer to our own request from any other.
 */
export const authorisation = (awaited: SessionKey<string>) => {
  /** Takes the answer out of the address, so that a reload or a second attempt does not meet it again. */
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
    /** What to send along; made anew for each attempt. */
    begin() {
      const state = randomId() + randomId()
      awaited.set(state)
      return { state, here: withoutAnswer(location.href) }
    },
    /** For the screens that the service sends people back to; `tellStrange` when the answer is to another attempt. */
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
