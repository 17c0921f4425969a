import { reactive, watch } from 'vue'
import { waiting } from '@/core/outbox/waiting'
import { currentLanguage, t } from '@/i18n'
import { openStandaloneDialog } from '../dialogs'
import { reasonOf, toast } from '../messages'

declare module '../dialogs' {
  interface Dialogs {
    notSentModal: true
  }
}

/** The ids of the waiting items that are visible on the screen. */
export const seen = reactive(new Set<string>())

const openNotSent = () => openStandaloneDialog('notSentModal', () => import('./notSentModal.vue'))

/**
 * Shows an error if the server refuses an item of the outbox. If the item is visible on the page, `WaitingNote` shows
 * the reason instead.
 */
export const showRefusedItems = () => {
  const reported = new WeakSet<Error>()
  const report = () => {
    for (const { id, refusal } of waiting) {
      if (!refusal || seen.has(id) || reported.has(refusal)) continue
      reported.add(refusal)
      const reason = reasonOf(refusal)
      toast(t('kit.waiting.REFUSED', { reason }), {
        kind: 'error',
        next: { label: t('kit.waiting.SEE'), run: openNotSent },
      })
    }
  }
  watch(
    // Until the language is known, the texts are not loaded yet.
    () => !!currentLanguage.value && waiting.filter(({ id, refusal }) => refusal && !seen.has(id)).length,
    // The timeout gives an open form the time to remove its refused item from the outbox. The form shows the reason
    // itself.
    refused => refused && setTimeout(report),
  )
}
