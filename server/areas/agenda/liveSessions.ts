import type { CheckedArgs, MethodArgs } from '@/both/contract'
import type { ItemAtStart } from '@/both/contract/agendaFields'
import type { LiveSession } from '@/both/contract/liveSessions'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { permitted } from '../../rights/rights'
import { db } from '../../store/store'
import { copyItem, editItems, managedItem, ownerOf, removeItems } from './items'
import { copyOfType } from '../session-types'
import { findTagIds } from './sessionTags'
import { setParticipants, updateCalendars } from './participants'
import { checkChosenClients } from './chosenClients'

type NewSession = MethodArgs<'createMeeting'>[0]

function addSession(
  caller: Caller,
  { _liveSessionPayload, _profId, ...audience }: NewSession,
  date: Date,
  participants: readonly string[],
) {
  const { url, sessionSource, participants: _chosen, categorySession, ...content } = _liveSessionPayload
  const session: LiveSession = {
    ...content,
    _id: caller.newId(),
    owner: ownerOf(caller, _profId),
    date,
    joinURL: url,
    source: sessionSource,
    categorySession: copyOfType(caller, categorySession._id),
    tags: findTagIds(caller, audience._tagsSelected),
    tagsLogic: audience._tagsLogic,
    removed: false,
    createdAt: now(),
    updatedAt: now(),
  }
  setParticipants(session, participants)
  db.LiveSessions.insert(session)
  updateCalendars(session._id)
  return session._id
}

/** Creates a session and, at the dates of `others`, the rest of its series. Returns the id of the first session. */
export function addSessions(caller: Caller, session: NewSession, others: readonly { date: Date }[] = []) {
  const { _liveSessionPayload, _inverseSearch: allBut, _clientsTag: tags } = session
  const participants = checkChosenClients(caller, { clients: _liveSessionPayload.participants, allBut, tags })
  const dates = [session._dateTime, ...others.map(({ date }) => date)]
  const [first] = dates.map(date => addSession(caller, session, date, participants))
  return first!
}

export const methods = defineMethods({
  editMeeting(caller, sent) {
    const { date } = managedItem(caller, 'liveSession', sent._liveSessionId)
    editSession(caller, sent)
    const session = db.LiveSessions.findOne(sent._liveSessionId)!
    return session.date.getTime() === date.getTime() ? 'noDate' : session
  },
  updateRepeatSessions: (caller, { _repeatSession, ...sent }) => editSession(caller, sent, _repeatSession),
  editMeetingDate(caller, { _liveSessionId: _id, _dateTime: date, _duration: duration, duplicate, start }) {
    const edit = { kind: 'liveSession', _id, content: { date, duration }, start } as const
    if (duplicate) return db.LiveSessions.findOne(copyItem(caller, edit))!
    editItems(caller, edit)
    return db.LiveSessions.findOne(_id)!
  },
  editRecurrentMeeting(caller, { _liveSessionId: _id, _repeatSession: seriesId, timezone, start, ...sent }) {
    const content = { date: sent._dateTime, duration: sent._duration }
    editItems(caller, { kind: 'liveSession', _id, content, seriesId, timezone, start })
  },
  deleteMeeting: (caller, _id, seriesId) => removeItems(caller, 'liveSession', _id, seriesId),
})

type Sent = CheckedArgs<'editMeeting'>[0]

function editSession(caller: Caller, sent: Sent, seriesId?: string) {
  const { _liveSessionId: _id, _participants: clients, _inverseSearch: allBut, _clientsTag: tags } = sent
  const session = managedItem(caller, 'liveSession', _id) as LiveSession
  const { categorySession: type, participants = [] } = session
  // Clients can book public sessions, so making a session public needs the permission to offer sessions.
  if (sent._sessionIsPublic && !session.public) permitted(caller, 'accessSessions')
  if (sent.profId) ownerOf(caller, sent.profId)
  const isSameType = !sent.categorySession || sent.categorySession._id === type?._id
  editItems(caller, {
    kind: 'liveSession',
    _id,
    seriesId,
    timezone: sent._timezone,
    start: sent.start,
    oldParticipants: sent.oldParticipants,
    content: {
      ...contentOf(sent),
      categorySession: isSameType ? undefined : copyOfType(caller, sent.categorySession!._id),
      tags: sent._tagsSelected && findTagIds(caller, sent._tagsSelected, session.tags),
      participants: clients && [
        ...checkChosenClients(caller, { clients, allBut, tags }, participants, sent.oldParticipants),
      ],
    },
  })
}

/**
 * Returns `limit` and `useVoucher`. Pages that run an older version of the application clear both fields when the user
 * closes a session for bookings. Then returns nothing, so that the stored values stay.
 */
const limitAndVoucherUse = ({
  _sessionLimit: limit,
  _useVoucher: useVoucher,
  _sessionIsPublic: isPublic,
}: Sent) => (isPublic === false && limit === '' ? {} : { limit, useVoucher })

// `satisfies` finds fields that are missing in `ItemAtStart`.
const contentOf = (sent: Sent): Partial<LiveSession> =>
  ({
    ...limitAndVoucherUse(sent),
    date: sent._dateTime,
    title: sent._title,
    details: sent._details,
    duration: sent._duration,
    joinURL: sent._url,
    sessionType: sent._sessionType,
    source: sent._sessionSource,
    public: sent._sessionIsPublic,
    location: sent._location,
    tagsLogic: sent._tagsLogic,
    image: sent.image,
    owner: sent.profId,
  }) satisfies { [F in keyof ItemAtStart]?: unknown }
