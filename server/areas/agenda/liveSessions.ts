import type { LiveSession } from '@/both/contract/agenda'
import type { SessionTypeCopy } from '@/both/contract/sessionTypes'
import { now } from '../../clock'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { membersOf, professionalSide, teamMember, teamOf } from '../../connection/rights'
import { db } from '../../store/store'
import { meantClients } from '../clients/meantClients'
import { setParticipants, updateCalendars } from './participants'

export const methods = defineMethods({
  createMeeting(caller, { _liveSessionPayload, _dateTime, _profId, _inverseSearch, ...audience }) {
    const { url, sessionSource, participants = [], categorySession, ...content } = _liveSessionPayload
    const session: LiveSession = {
      ...content,
      _id: caller.newId(),
      owner: _profId ? teamMember(teamOf(caller), _profId)._id : professionalSide(caller)._id,
      date: _dateTime,
      joinURL: url,
      source: sessionSource,
      categorySession: offeredType(caller, categorySession._id),
      tags: ownTags(caller, audience._tagsSelected),
      tagsLogic: audience._tagsLogic,
      removed: false,
      createdAt: now(),
      updatedAt: now(),
    }
    setParticipants(session, takingPart(caller, participants, _inverseSearch))
    return db.LiveSessions.insert(session)
  },
  programLiveSession(caller, { _liveSessionId }) {
    updateCalendars(ownSession(caller, _liveSessionId)._id)
  },
  editMeeting(caller, { _liveSessionId, _participants, _inverseSearch, ...sent }) {
    const { date, categorySession: type } = ownSession(caller, _liveSessionId)
    if (sent.profId) teamMember(teamOf(caller), sent.profId)
    const isSameType = !sent.categorySession || sent.categorySession._id === type?._id
    const categorySession = isSameType ? type : offeredType(caller, sent.categorySession!._id)
    const tags = sent._tagsSelected && ownTags(caller, sent._tagsSelected)
    db.LiveSessions.change(_liveSessionId, session => {
      Object.assign(session, present({ ...contentOf(sent), categorySession, tags }), { updatedAt: now() })
      if (_participants) setParticipants(session, takingPart(caller, _participants, _inverseSearch, session))
    })
    updateCalendars(_liveSessionId)
    const session = db.LiveSessions.findOne(_liveSessionId)!
    return session.date.getTime() === date.getTime() ? 'noDate' : session
  },
  deleteMeeting(caller, _id) {
    ownSession(caller, _id)
    db.LiveSessions.change(_id, session => Object.assign(session, { removed: true, updatedAt: now() }))
    updateCalendars(_id)
  },
})

/** The ids of those who take part: the named clients, or all but them. Who was in already need not be the caller's. */
function takingPart(
  caller: Caller,
  clients: readonly string[],
  allBut = false,
  { participants: before = [] }: Pick<LiveSession, 'participants'> = {},
) {
  const named = [...clients]
  const meant = meantClients(caller, allBut ? { allBut: named } : { clients: named }).map(({ _id }) => _id)
  if (allBut) return meant
  const staying = named.filter(id => before.includes(id) && !meant.includes(id))
  const taking = [...meant, ...staying]
  return taking.length || !named.length ? taking : refuse('notFound', 'No hemos encontrado a este cliente.')
}

/** What a session keeps of its type. */
function offeredType(caller: Caller, typeId: string): SessionTypeCopy {
  const type = db.SessionTypes.findOne({ _id: typeId, team: teamOf(caller), removed: { $ne: true } })
  if (!type) return refuse('notFound', 'Este tipo de sesión ya no existe.')
  const { _id, name, color } = type
  return { _id, name, color }
}

const ownTags = (caller: Caller, tags: 'public' | readonly string[]) =>
  tags === 'public'
    ? tags
    : db.Tags.find({ _id: { $in: [...tags] }, professionalId: teamOf(caller) }).map(({ _id }) => _id)

/** The owner of a team manages all its sessions, everybody else their own. */
export function ownSession(caller: Caller, sessionId: string) {
  const owners = caller.role === 'professional' ? membersOf(teamOf(caller)) : [professionalSide(caller)._id]
  return (
    db.LiveSessions.findOne({ _id: sessionId, owner: { $in: owners }, removed: { $ne: true } }) ??
    refuse('notFound', 'Esta sesión ya no existe.')
  )
}

type Sent = Omit<Parameters<(typeof methods)['editMeeting']>[1], '_liveSessionId'>

const contentOf = (sent: Sent): Partial<LiveSession> => ({
  date: sent._dateTime,
  title: sent._title,
  details: sent._details,
  duration: sent._duration,
  joinURL: sent._url,
  sessionType: sent._sessionType,
  source: sent._sessionSource,
  public: sent._sessionIsPublic,
  limit: sent._sessionLimit,
  location: sent._location,
  tagsLogic: sent._tagsLogic,
  image: sent.image,
  owner: sent.profId,
})

const present = <T extends object>(fields: T) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<T>
