import type { NewSession } from '@/both/contract/liveSessions'
import type { MethodArgs } from '@/both/contract'
import { randomId } from '@/both/ids'
import { callQuietly } from '@/core/connection'

type Meeting = MethodArgs<'createMeeting'>[0]
/**
 * Says who can book, who takes part, and who leads the session. `_inverseSearch`: all clients take part, except
 * `participants`.
 */
type Audience = Pick<Meeting, '_profId' | '_tagsLogic' | '_inverseSearch' | '_clientsTag'> &
  Partial<Pick<Meeting, '_tagsSelected'>>

export const timeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone

/** Creates a session or a series, and adds it to the calendars of the participants. */
export const createSessions = (session: NewSession, dates: readonly Date[], audience: Audience = {}) => {
  const [first, ...others] = dates
  const meeting = {
    _tagsSelected: 'public' as const,
    _liveSessionPayload: { ...session, repeatSession: others.length ? newSeriesId() : undefined },
    _dateForCalEvent: first!,
    _dateTime: first!,
    _timezone: timeZone(),
    ...audience,
  }
  return callQuietly(
    'createMeeting',
    meeting,
    others.map(date => ({ date })),
  )
}

const newSeriesId = () => `sesionRepeat_${randomId()}`

/**
 * Moves a session on the agenda and on the calendars of its participants. The participants are notified. `from` is the
 * old start.
 */
export const moveSession = (sessionId: string, date: Date, from: Date) =>
  callQuietly('editMeeting', {
    _liveSessionId: sessionId,
    _dateForCalEvent: date,
    _dateTime: date,
    _timezone: timeZone(),
    start: { date: from },
  })
