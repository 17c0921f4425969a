import { shallowRef, watch } from 'vue'
import { readLater } from '@/kit/messages'

/**
 * What the server tells about something: asked when the page opens, and again whenever `about` changes. Of several
 * questions the last one counts.
 */
export const useAnswer = <Answer>(about: () => string | undefined | false, ask: () => Promise<Answer>) => {
  const answer = shallowRef<Answer>()
  let latest = 0
  const load = async () => {
    const mine = ++latest
    try {
      const found = about() ? await ask() : undefined
      if (mine === latest) answer.value = found
    } catch (error) {
      if (mine === latest) readLater(error, load)
    }
  }
  watch(about, load, { immediate: true })
  return { answer, load }
}
