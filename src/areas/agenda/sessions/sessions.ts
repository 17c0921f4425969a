import type { NewSession } from '@/both/contract/liveSessions'
import type { MethodArgs } from '@/both/contract'
import { randomId } from '@/both/ids'
import { callQuietly } from '@/core/connection'

type Meeting = MethodArgs<'createMeeting'>[0]
/** Who can book it, who leads it, and whether the participants are those who stay out. */
type Audience = Pick<Meeting, '_profId' | '_tagsLogic' | '_inverseSearch' | '_clientsTag'> &
  Partial<Pick<Meeting, '_tagsSelected'>>

export const timeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone

/** Makes a session, or all of a series, also on the calendars of those who take part. */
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

/** Moves a session to another time, on the calendars of all who take part as well; they are told. */
export const moveSession = (sessionId: string, date: Date, from: Date) =>
  callQuietly('editMeeting', {
    _liveSessionId: sessionId,
    _dateForCalEvent: date,
    _dateTime: date,
    _timezone: timeZone(),
    start: { date: from },
  })
