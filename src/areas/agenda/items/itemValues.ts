/**
 * The values of the form that creates, edits and copies agenda items. `storedValues` fills them from a stored item,
 * `itemFaults` returns the errors of each step.
 */
import type { AgendaKind } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import type { ItemAtStart } from '@/both/contract/agendaFields'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { CalEventProf, PrivateEvent, Reminder } from '@/both/contract/teamItems'
import type { SessionTypeCopy } from '@/both/contract/sessionTypes'
import { fullName } from '@/both/people'
import { placeFaults, videoAt } from '@/areas/tasks'
import { NOBODY, type PeopleSelection } from '@/areas/sharing'
import type { PickedVideo } from '@/areas/videos'
import { callQuietly } from '@/core/connection'
import { hourAfter, usualStart } from '@/core/helpers/clock'
import { formatHour } from '@/core/helpers/dateTime'
import { plannedDay, today, type Day } from '@/core/helpers/days'
import { NO_REPETITION, type Repetition } from '@/core/helpers/repetition'
import { t } from '@/i18n'
import { repetitionFault, timesFaults } from '@/kit/forms'
import { itemBeforeEdit, endOf, isAllDay } from '../agendaItem'
import { bookableFaults, NOT_BOOKABLE, type Bookable } from '../sessions/bookable'

export interface ItemValues extends Bookable {
  /** The stored item, as it was when the form was opened. Undefined for new items and copies. */
  begun?: ItemAtStart
  type: AgendaKind
  title: string
  details: string
  owner?: string
  sessionType: 'online' | 'face2face'
  /** Only for online sessions. "live": a link. "session": a video of the library. */
  source: 'live' | 'session'
  url: string
  video?: PickedVideo
  location: string
  category?: SessionTypeCopy
  /** The path of a built-in picture, or the id of a file. */
  image?: string
  /** Only for private events: whether other team members see the title or "busy". */
  publicName: 'title' | 'bussy'
  day?: Day
  allDay: boolean
  /** As HH:mm. */
  from: string
  until: string
  repetition: Repetition
  clients: PeopleSelection
  /** Team members who take part, without the owner. */
  members: string[]
}
export type Step = 'what' | 'when' | 'who'

export const stepsOf = (type: AgendaKind): Step[] =>
  type === 'privateEvent' ? ['what', 'when'] : ['what', 'when', 'who']

export const canLastAllDay = (type: AgendaKind) => type === 'reminder' || type === 'calEventProf'

export const newValues = (
  type: AgendaKind,
  owner?: string,
  day = today(),
  from = usualStart(day),
  allDay = false,
  until = hourAfter(from),
): ItemValues => ({
  type,
  title: '',
  details: '',
  owner,
  sessionType: 'face2face',
  source: 'live',
  url: '',
  location: '',
  publicName: 'title',
  day,
  allDay,
  from,
  until,
  repetition: NO_REPETITION,
  ...NOT_BOOKABLE,
  clients: NOBODY,
  members: [],
})

const clientsOf = async (ids: readonly string[] = [], forCopy: boolean): Promise<PeopleSelection> => {
  if (!ids.length) return NOBODY
  const clients = await callQuietly('getParticipantsEvent', { clientsIds: [...ids], forCopy })
  return { ...NOBODY, people: clients.map(client => ({ _id: client._id, name: fullName(client) })) }
}

const onlineFields = (url = '', source?: string) =>
  source === 'session'
    ? { source: 'session' as const, video: videoAt(url) }
    : { source: 'live' as const, url }

const valuesOfSession = async (session: LiveSession, forCopy: boolean) => {
  const { tags = 'public', participants } = session
  const terms = {
    limit: Number(session.limit) ? String(session.limit) : '',
    useVoucher: !!session.useVoucher,
  }
  // A session that was booked from an appointment offer belongs to one client, so other clients cannot book a copy.
  const isBookable = session.public && !(forCopy && session.fromAppointment)
  const isTagged = tags !== 'public'
  return {
    ...onlineFields(session.joinURL, session.source),
    category: session.categorySession,
    image: session.image || undefined,
    bookableBy: isBookable ? (isTagged ? 'trueTag' : 'true') : 'false',
    tags: isTagged ? [...tags] : [],
    tagsLogic: session.tagsLogic ?? (isTagged ? 'and' : 'or'),
    ...terms,
    kept: terms,
    isOpen: isBookable,
    isUnlimited: !!session.public && !terms.limit,
    clients: await clientsOf(participants, forCopy),
  } satisfies Partial<ItemValues>
}

const valuesOfKind = async (
  type: AgendaKind,
  item: AgendaItem,
  forCopy: boolean,
): Promise<Partial<ItemValues>> => {
  if (type === 'liveSession') return valuesOfSession(item as LiveSession, forCopy)
  if (type === 'privateEvent')
    return { publicName: (item as PrivateEvent).publicName === 'bussy' ? 'bussy' : 'title' }
  if (type === 'calEventProf') {
    const { url, participants = [] } = item as CalEventProf
    return { ...onlineFields(url), members: participants.filter(id => id !== item.owner) }
  }
  const { professionals, participants, inverseSearch: allBut = false } = item as Reminder
  return {
    members: professionals.filter(id => id !== item.owner),
    clients: { ...(await clientsOf(participants, forCopy)), allBut },
  }
}

/**
 * Converts a stored item to values of the form, and loads the names of its participants. With `forCopy`, archived
 * clients are left out.
 */
export const storedValues = async (
  type: AgendaKind,
  item: AgendaItem,
  forCopy: boolean,
): Promise<ItemValues> => {
  const { sessionType = 'face2face', location = '' } = item as Partial<LiveSession>
  const allDay = isAllDay(item)
  const times = allDay ? {} : { from: formatHour(item.date), until: formatHour(endOf(item)) }
  return {
    ...newValues(type, item.owner, plannedDay(item)),
    begun: forCopy ? undefined : itemBeforeEdit(item),
    title: item.title,
    details: item.details ?? '',
    sessionType,
    location,
    allDay,
    ...times,
    ...(await valuesOfKind(type, item, forCopy)),
  }
}

const whatFaults = (values: ItemValues) => ({
  title: !values.title.trim() && t('modals.newevent.NOTITLE'),
  category: values.type === 'liveSession' && !values.category && t('modals.newevent.CHOOSETYPE'),
  ...placeFaults(values),
})
const whenFaults = ({ day, allDay, from, until, repetition }: ItemValues) => ({
  day: !day && t('modals.workoutModal.INVALIDDATE'),
  ...(!allDay && timesFaults(from, until)),
  repetition: repetitionFault(repetition, day),
})
const whoFaults = (values: ItemValues) => (values.type === 'liveSession' ? bookableFaults(values) : {})
const FAULTS = { what: whatFaults, when: whenFaults, who: whoFaults }

export type Faults = Partial<Record<keyof ItemValues, string | false>>
/** Returns the error texts of the given steps, by field. Default: all steps. */
export const itemFaults = (values: ItemValues, steps: readonly Step[] = stepsOf(values.type)): Faults =>
  Object.assign({}, ...steps.map(step => FAULTS[step](values)))
export const hasNoFaults = (faults: Faults) => !Object.values(faults).some(Boolean)
