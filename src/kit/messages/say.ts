import { shallowRef } from 'vue'
import { showMessages } from './region'

/** What is read out to whoever does not see it, and shown to nobody. */
export const said = shallowRef('')

/** The same words are heard again only where they were gone in between. */
const BREATH = 100
/** By then they are on their way to the ear: what stands there longer can be read by whoever comes next. */
const TAKEN_AFTER = 2000
let timer: ReturnType<typeof setTimeout> | undefined

export const hush = () => {
  clearTimeout(timer)
  said.value = ''
}

export const say = (text: string) => {
  showMessages()
  hush()
  timer = setTimeout(() => {
    said.value = text
    timer = setTimeout(hush, TAKEN_AFTER)
  }, BREATH)
}
