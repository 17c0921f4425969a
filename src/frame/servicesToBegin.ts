import { watch } from 'vue'
import { Clients } from '@/collections'
import { subscribe } from '@/core/connection'
import { isRole } from '@/core/whoAmI'
import { anyDialogIsOpen } from '@/kit/dialogs'

/**
 * In ms. The time between planning something for a client and asking the owner whether the client's service begins. If
 * the owner plans something for several clients at once, there is only one question about all of them.
 */
const PAUSE = 700

const isTyping = () =>
  !!document.activeElement?.matches('textarea, input:not([type="checkbox"], [type="radio"])')

/**
 * Asks owners whether the service of a client begins now. The question appears after the owner has planned something
 * for a client who has paid and is waiting. It appears once for each client, and never while the owner is typing or a
 * dialog is open.
 */
export const followServicesToBegin = () => {
  const waiting = subscribe('servicesToBegin', () => (isRole('professional') ? [] : undefined))
  const askedIds = new Set<string>()
  const clientsToAskAbout = () => waiting.find(Clients).filter(({ _id }) => !askedIds.has(_id))

  const ask = async () => {
    if (anyDialogIsOpen() || isTyping()) return askSoon()
    const { askToStartServices } = await import('@/areas/subscriptions/askToStartServices')
    const clients = clientsToAskAbout()
    for (const { _id } of clients) askedIds.add(_id)
    if (clients.length) await askToStartServices(clients)
  }
  let timer: ReturnType<typeof setTimeout> | undefined
  const askSoon = () => {
    clearTimeout(timer)
    if (clientsToAskAbout().length) timer = setTimeout(() => ask().catch(console.error), PAUSE)
  }
  watch(() => waiting.find(Clients), askSoon)
}
