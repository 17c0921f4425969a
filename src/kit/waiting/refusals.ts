import { reactive, watch } from 'vue'
import { waiting } from '@/core/outbox/waiting'
import { t } from '@/i18n'
import { openBeside } from '../dialogs'
import { reasonOf, toast } from '../messages'

declare module '../dialogs' {
  interface Dialogs {
    notSentModal: true
  }
}

/** Entries whose place somebody has before the eyes. */
export const seen = reactive(new Set<string>())

const openNotSent = () => openBeside('notSentModal', () => import('./notSentModal.vue'))

/** Tells wherever one is why something that was sent is not taken; its place tells it by itself, where there still is one. */
export const tellRefusals = () => {
  const told = new WeakSet<Error>()
  const tell = () => {
    for (const { id, refusal } of waiting) {
      if (!refusal || seen.has(id) || told.has(refusal)) continue
      told.add(refusal)
      const reason = reasonOf(refusal)
      toast(t('kit.waiting.REFUSED', { reason }), {
        kind: 'error',
        next: { label: t('kit.waiting.SEE'), run: openNotSent },
      })
    }
  }
  watch(
    () => waiting.filter(({ id, refusal }) => refusal && !seen.has(id)).length,
    // A form that still holds everything takes it back at once, and tells the reason itself.
    refused => refused && setTimeout(tell),
  )
}
