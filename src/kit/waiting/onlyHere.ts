import { watch } from 'vue'
import { onlyHere } from '@/core/session'
import { t } from '@/i18n'
import { toast } from '../messages'

/** What is sent as soon as it is written is no worry. */
const PATIENCE = 5000

/** Tells once that the page has to stay open: the browser does not keep what is written or waits here. */
export const tellOnlyHere = () => {
  const stop = watch(
    () => onlyHere.size > 0,
    (isNeeded, _, onCleanup) => {
      const tell = () => {
        toast(t('kit.waiting.ONLYHERE'))
        stop()
      }
      const waiting = isNeeded && setTimeout(tell, PATIENCE)
      onCleanup(() => clearTimeout(waiting || undefined))
    },
  )
}
