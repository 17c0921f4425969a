import { shallowRef } from 'vue'
import { showMessages } from './region'

/** What is read out to whoever does not see it, and shown to nobody. */
export const said = shallowRef('')

/** The same words are heard again only where they were gone in between. */
const BREATH = 100
let timer: ReturnType<typeof setTimeout> | undefined

export const say = (text: string) => {
  showMessages()
  said.value = ''
  clearTimeout(timer)
  timer = setTimeout(() => (said.value = text), BREATH)
}
