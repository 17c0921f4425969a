import type { AgendaKind } from '@/both/agendaKinds'
import type { AgendaItem, LiveSession } from '@/both/contract/agenda'
import { SessionTypes } from '@/collections'
import type { CalendarEntry } from '@/kit/calendar'
import { endOf, isAllDay, titleOf } from './items'

/** What a calendar draws of one item of the agenda. */
export interface AgendaFace {
  /** The document behind it. */
  eventoID: string
  eventoType: AgendaKind
  owner: string
  /** Of sessions: online or face to face, and the colour of their type. */
  sessionType?: string
  categorySession?: string | false
}
export type AgendaEntry = CalendarEntry<AgendaFace>

const COLORS = { calEventProf: '#58CBD6', reminder: '#E1EAFC', privateEvent: '#EF868D' }
const WHOLE_DAY_MEETING = '#ad1456'

const colorOf = (type: AgendaKind, item: AgendaItem) => {
  if (type === 'liveSession') return undefined
  return item.duration === -1 ? WHOLE_DAY_MEETING : COLORS[type]
}

const typeColor = ({ categorySession }: Pick<LiveSession, 'categorySession'>) =>
  (categorySession && SessionTypes.findOne(categorySession._id)?.color) ?? false

const looksOf = (session: LiveSession): { classes: string[]; face: Partial<AgendaFace> } => {
  const categorySession = typeColor(session)
  const classes = categorySession
    ? [categorySession, 'border-none']
    : ['bg-calendar-clients-session', 'text-white', 'border-none']
  return { classes, face: { sessionType: session.sessionType, categorySession } }
}

/** The entry of one item on the calendar of `_professionalId`. */
export const generateEventElementBySession = ({
  _session: item,
  _type: type,
  _professionalId,
}: {
  _session: AgendaItem
  _type: AgendaKind
  _professionalId?: string
}): AgendaEntry => {
  const looks = type === 'liveSession' ? looksOf(item as LiveSession) : undefined
  return {
    id: item._id,
    title: titleOf(item, _professionalId),
    start: item.date,
    end: item.duration === -1 ? undefined : endOf(item),
    allDay: isAllDay(item),
    color: colorOf(type, item),
    classes: looks?.classes,
    item: { eventoID: item._id, eventoType: type, owner: item.owner, ...looks?.face },
  }
}
