import { namesText } from '@/areas/sharing'
import type { AgendaKind } from '@/both/agendaKinds'
import { isMoved } from '@/both/bookingLimits'
import type { MethodArgs } from '@/both/contract'
import type { AgendaItem } from '@/both/contract/agenda'
import type { LiveSession } from '@/both/contract/liveSessions'
import { callQuietly } from '@/core/connection'
import { t } from '@/i18n'

/**
 * Whether clients get a notice if an item is deleted or, with `moved`, if it gets this time. They get none if both
 * times are in the past. `ofSeries`: the following dates also move. Clients may have a place in these, even if the
 * session itself has no participants.
 */
export const tellsClients = (
  type: AgendaKind,
  item: AgendaItem,
  moved?: Pick<AgendaItem, 'date' | 'duration'>,
  ofSeries = false,
) => {
  if (type !== 'liveSession' || (moved && !isMoved(item, moved))) return false
  const isToCome = [item, moved ?? item].some(({ date }) => date > new Date())
  return ofSeries || (isToCome && !!(item as LiveSession).participants?.length)
}

/**
 * Returns the participants who expect the session. Call it before the session is moved: if it is moved into the past,
 * the server no longer finds them by `sessionIds`.
 */
export const expectingClients = ({ date, participants = [] }: LiveSession) =>
  date > new Date() ? [...participants] : []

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
