import { namesText } from '@/areas/sharing'
import type { MethodArgs } from '@/both/contract'
import { callQuietly } from '@/core/connection'
import { t } from '@/i18n'

/** The maximum number of clients that the text names. High, because the trainer has to tell each client personally. */
const MAX_NAMES = 50

export type AffectedClients = MethodArgs<'clientsWithoutMail'>[0]

/**
 * Returns a text with the names of the clients who get no mail about a change, because they have no confirmed email
 * address. The trainer has to tell these clients personally. Empty if all clients get a mail.
 */
export const clientsWithoutMailText = async (affected: AffectedClients) => {
  const { clientsIds = [], sessionIds = [] } = affected
  if (!clientsIds.length && !sessionIds.length) return ''
  const clientNames = await callQuietly('clientsWithoutMail', affected).catch(() => [])
  const names = namesText(clientNames.length, clientNames, MAX_NAMES)
  return names && ` ${t('modals.newevent.TELLBYHAND', { names })}`
}
