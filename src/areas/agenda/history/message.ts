import type { SessionActivity } from '@/both/contract/agendaItems'
import type { LiveSession } from '@/both/contract/liveSessions'
import { formatShortMoment } from '@/core/helpers/dateTime'
import { t } from '@/i18n'

/** A part of the sentence that describes a history entry. A part with an id is a link. */
export interface Segment {
  text: string
  isStrong?: boolean
  clientId?: string
  sessionId?: string
}

const titleOf = ({ title, date }: { title: string; date: Date }) => `${title} - ${formatShortMoment(date)}`

/** Describes a history entry as a sentence, split into parts. */
export const messageOf = (entry: SessionActivity): Segment[] => {
  const { type, doneBy, beforeEdited } = entry
  const liveSession = entry.liveSession as SessionActivity['liveSession'] &
    Pick<LiveSession, 'repeatSession' | 'participants'>
  const textSegment = (text: string): Segment => ({ text })
  const actor = { text: entry.ownerName ?? '', isStrong: true }
  const client = { text: entry.clientName ?? '', isStrong: true, clientId: entry.clientId }
  // A deleted session cannot be opened, so it gets no link.
  const sessionId = type === 'delete' ? undefined : liveSession._id
  const session = { text: titleOf(liveSession), isStrong: true, sessionId }
  const recurrent = (repeats: unknown) => (repeats ? [textSegment(t('dashboard.activity.RECURRENT'))] : [])
  const booking = (action: Segment) => {
    const description = [action, ...recurrent(entry.recurrent), session]
    if (doneBy === 'client') return [client, ...description]
    return doneBy === 'professional'
      ? [actor, ...description, textSegment(t('dashboard.activity.FOR')), client]
      : []
  }
  const change = () => {
    const [before, after] = [beforeEdited?.participants?.length ?? 0, liveSession.participants?.length ?? 0]
    const to = textSegment(t('dashboard.activity.TO'))
    return [
      ...(beforeEdited ? [{ text: titleOf(beforeEdited), isStrong: true }, to] : []),
      session,
      ...(before === after
        ? []
        : [
            textSegment(`(${t('dashboard.activity.FROM')} ${before}`),
            to,
            textSegment(
              `${after} ${t(`dashboard.activity.${after === 1 ? 'PARTICIPANT' : 'PARTICIPANTS'}`)})`,
            ),
          ]),
    ]
  }
  const messages: Record<SessionActivity['type'], () => Segment[]> = {
    create: () => [
      actor,
      textSegment(t('dashboard.activity.CREATE_SESSION')),
      ...recurrent(liveSession.repeatSession),
      session,
    ],
    delete: () => [
      actor,
      textSegment(t('dashboard.activity.DELETE_SESSION')),
      ...recurrent(entry.recurrent),
      session,
    ],
    edit: () => [
      actor,
      textSegment(t('dashboard.activity.EDIT_SESSION')),
      ...recurrent(liveSession.repeatSession),
      ...change(),
    ],
    book: () => booking(textSegment(t('dashboard.activity.BOOK_SESSION'))),
    cancel: () => booking(textSegment(t('dashboard.activity.CANCEL_SESSION'))),
    queue_up: () => [client, textSegment(t('dashboard.activity.QUEUE_SESSION')), session],
    queue_down: () => [client, textSegment(t('dashboard.activity.QUEUE_DONW_SESSION')), session],
  }
  return Object.hasOwn(messages, type) ? messages[type]() : [textSegment(t('dashboard.activity.UNKNOWN'))]
}
