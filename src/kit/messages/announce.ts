import { shallowRef } from 'vue'
import { showMessages } from './showMessages'

/** The text for screen readers. It is not visible. */
export const announcement = shallowRef('')

/** The time between two texts, in ms. Without it, screen readers would not read the same text a second time. */
const PAUSE = 100
/**
 * In ms. The text stays in the page for this time, so that screen readers notice it. Then it is removed, because the
 * next user of this device could find it.
 */
const TEXT_DURATION = 2000
let timer: ReturnType<typeof setTimeout> | undefined

export const clearAnnouncement = () => {
  clearTimeout(timer)
  announcement.value = ''
}

/** Lets screen readers read a text, such as the result of a search. It is not visible. */
export const announce = (text: string) => {
  showMessages()
  clearAnnouncement()
  timer = setTimeout(() => {
    announcement.value = text
    timer = setTimeout(clearAnnouncement, TEXT_DURATION)
  }, PAUSE)
}
