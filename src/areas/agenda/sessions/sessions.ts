import type { NewSession } from '@/both/contract/liveSessions'
import type { MethodArgs } from '@/both/contract'
import { randomId } from '@/both/ids'
import { callQuietly } from '@/core/connection'

type Meeting = MethodArgs<'createMeeting'>[0]
/** The clients who can book and the owner. `_inverseSearch`: the participants are the clients who do not take part. */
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

/** Moves a session, also on the calendars of its participants, who are notified. `from` is the old start. */
export const moveSession = (sessionId: string, date: Date, from: Date) =>
  callQuietly('editMeeting', {
    _liveSessionId: sessionId,
    _dateForCalEvent: date,
    _dateTime: date,
    _timezone: timeZone(),
    start: { date: from },
  })
