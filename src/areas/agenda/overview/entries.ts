import type { AgendaKind } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import type { LiveSession } from '@/both/contract/liveSessions'
import { plannedAt } from '@/core/helpers/days'
import { colorOfType } from '@/areas/session-types'
import type { CalendarEntry } from '@/kit/calendar'
import { endOf, isAllDay, onlyParticipantName, titleOf, participantsText } from '../agendaItem'
import { KINDS, ALL_DAY_MEETING_COLOR } from '../kinds'

/** The data that `AgendaEntry` needs to draw an item. */
export interface AgendaEntryData {
  /** The id of the agenda item. */
  eventoID: string
  eventoType: AgendaKind
  owner: string
  /** The title of the item, or "busy". */
  what: string
  /** The participants of a session, as text. */
  who: string
  color: string
  /** Only for sessions: "online" or "face2face". */
  sessionType?: string
  /** Only for sessions: the CSS class with the color of the session type. */
  className?: string
}
export type AgendaEntry = CalendarEntry<AgendaEntryData>

const looksOf = (type: AgendaKind, item: AgendaItem) => {
  const { color } = KINDS[type]
  if (type !== 'liveSession') return { color: item.duration === -1 ? ALL_DAY_MEETING_COLOR : color }
  const { sessionType, categorySession } = item as LiveSession
  return { color, sessionType, className: colorOfType(categorySession) }
}

/** Describes the participants of a session. Shorter than `participantsText`, because there is little space beside a title. */
const shortParticipantsText = (session: LiveSession) => {
  const [name, count] = [onlyParticipantName(session), session.participants?.length]
  if (name) return `· ${name}`
  return count ? `(${count})` : ''
}

/** Converts an item to an entry of the calendar. `_professionalId` is the id of the current user. */
export const generateEventElementBySession = ({
  _session: item,
  _type: type,
  _professionalId,
}: {
  _session: AgendaItem
  _type: AgendaKind
  _professionalId?: string
}): AgendaEntry => {
  const what = titleOf(item, _professionalId)
  const session = type === 'liveSession' ? (item as LiveSession) : undefined
  return {
    id: item._id,
    title: [what, session && participantsText(session)].filter(Boolean).join(' · '),
    start: plannedAt(item),
    end: item.duration === -1 ? undefined : endOf({ ...item, date: plannedAt(item) }),
    allDay: isAllDay(item),
    item: {
      eventoID: item._id,
      eventoType: type,
      owner: item.owner,
      what,
      who: session ? shortParticipantsText(session) : '',
      ...looksOf(type, item),
    },
  }
}
