import { reactive, watch } from 'vue'
import { waiting } from '@/core/outbox/waiting'
import { showRefusal } from '../messages'

/** Entries whose place somebody has before the eyes. */
export const seen = reactive(new Set<string>())

/** Tells wherever one is why something that was sent is not taken; its place tells it by itself. */
export const tellRefusals = () => {
  const told = new WeakSet<Error>()
  watch(
    () => waiting.filter(({ id, refusal }) => refusal && !seen.has(id)),
    refused => {
      for (const { refusal } of refused) {
        if (told.has(refusal!)) continue
        told.add(refusal!)
        showRefusal(refusal)
      }
    },
    { flush: 'post' },
  )
}
