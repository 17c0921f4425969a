import { watch } from 'vue'
import { unstoredWork } from '@/core/session'
import { t } from '@/i18n'
import { toast } from '../messages'

/** In ms. No warning is shown for input that is stored or sent within this time. */
const WARNING_DELAY = 5000

/**
 * Warns the user once if the browser cannot store unsaved or unsent input, which would be lost when the page is closed.
 */
export const warnIfNotStored = () => {
  const stop = watch(
    () => unstoredWork.size > 0,
    (isNeeded, _, onCleanup) => {
      const warn = () => {
        toast(t('kit.waiting.ONLYHERE'))
        stop()
      }
      const waiting = isNeeded && setTimeout(warn, WARNING_DELAY)
      onCleanup(() => clearTimeout(waiting || undefined))
    },
  )
}
