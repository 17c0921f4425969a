import { shallowRef, watch } from 'vue'
import { retryWhenOnline } from '@/kit/messages'

/**
 * Loads data from the server with `request`, and again whenever the result of `about` changes. While `about` returns
 * undefined or false, nothing is loaded. Only the response to the latest request is used.
 */
export const useServerData = <Answer>(
  about: () => string | undefined | false,
  request: () => Promise<Answer>,
) => {
  const answer = shallowRef<Answer>()
  let latest = 0
  const load = async () => {
    const mine = ++latest
    try {
      const result = about() ? await request() : undefined
      if (mine === latest) answer.value = result
    } catch (error) {
      if (mine === latest) retryWhenOnline(error, load)
    }
  }
  watch(about, load, { immediate: true })
  return { answer, load }
}
