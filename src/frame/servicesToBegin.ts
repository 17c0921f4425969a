import { watch } from 'vue'
import { Clients } from '@/collections'
import { subscribe } from '@/core/connection'
import { isRole } from '@/core/whoAmI'
import { anyDialogIsOpen } from '@/kit/dialogs'

/** Whoever gives something to many is asked about all of them at once. */
const MOMENT = 700

const isTyping = () =>
  !!document.activeElement?.matches('textarea, input:not([type="checkbox"], [type="radio"])')

/**
 * Once owners have planned something on this page for clients who have paid, and wait, asks whether their service
 * begins: once for each, and never over what somebody is typing.
 */
export const followServicesToBegin = () => {
  const waiting = subscribe('servicesToBegin', () => (isRole('professional') ? [] : undefined))
  const asked = new Set<string>()
  const toAsk = () => waiting.find(Clients).filter(({ _id }) => !asked.has(_id))

  const ask = async () => {
    if (anyDialogIsOpen() || isTyping()) return askSoon()
    const { askToBegin } = await import('@/areas/subscriptions/beginServices')
    const clients = toAsk()
    for (const { _id } of clients) asked.add(_id)
    if (clients.length) await askToBegin(clients)
  }
  let timer: ReturnType<typeof setTimeout> | undefined
  const askSoon = () => {
    clearTimeout(timer)
    if (toAsk().length) timer = setTimeout(() => ask().catch(console.error), MOMENT)
  }
  watch(() => waiting.find(Clients), askSoon)
}
