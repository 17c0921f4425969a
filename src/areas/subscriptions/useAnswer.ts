import { shallowRef, watch } from 'vue'
import { retryWhenOnline } from '@/kit/messages'

/**
 * Loads data from the server with `ask`, and again whenever the result of `about` changes. While `about` returns
 * undefined or false, nothing is loaded. Only the response to the latest request is used.
 */
export const useServerData = <Answer>(
  about: () => string | undefined | false,
  ask: () => Promise<Answer>,
) => {
  const answer = shallowRef<Answer>()
  let latest = 0
  const load = async () => {
    const mine = ++latest
    try {
      const found = about() ? await ask() : undefined
      if (mine === latest) answer.value = found
    } catch (error) {
      if (mine === latest) retryWhenOnline(error, load)
    }
  }
  watch(about, load, { immediate: true })
  return { answer, load }
}
