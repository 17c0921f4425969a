import { namesText } from '@/areas/sharing'
import type { MethodArgs } from '@/both/contract'
import { callQuietly } from '@/core/connection'
import { t } from '@/i18n'

/** The number of clients that are named. High, because the trainer has to tell each of them personally. */
const MOST_NAMES = 50

export type Concerned = MethodArgs<'clientsWithoutMail'>[0]

/**
 * Names the clients who get no mail about a change, because they have no confirmed email address. The trainer has to
 * tell them personally. Empty if mails reach all of them.
 */
export const clientsWithoutMailText = async (concerned: Concerned) => {
  const { clientsIds = [], sessionIds = [] } = concerned
  if (!clientsIds.length && !sessionIds.length) return ''
  const found = await callQuietly('clientsWithoutMail', concerned).catch(() => [])
  const names = namesText(found.length, found, MOST_NAMES)
  return names && ` ${t('modals.newevent.TELLBYHAND', { names })}`
}
