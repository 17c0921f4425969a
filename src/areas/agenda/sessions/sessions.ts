import type { NewSession } from '@/both/contract/liveSessions'
import type { MethodArgs } from '@/both/contract'
import { randomId } from '@/both/ids'
import { callQuietly } from '@/core/connection'

type Meeting = MethodArgs<'createMeeting'>[0]
/** Who can book it, who leads it, and whether the participants are those who stay out. */
type Audience = Pick<Meeting, '_profId' | '_tagsLogic' | '_inverseSearch' | '_clientsTag'> &
  Partial<Pick<Meeting, '_tagsSelected'>>

export const timeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone

/**
 * Makes a session, also on the calendars of those who take part. Gives what takes it back, without a word to them. A
 * series is one call for each date, with the same `repeatSession`.
 */
export const createSession = async (session: NewSession, date: Date, audience: Audience = {}) => {
  const id = await callQuietly('createMeeting', {
    _tagsSelected: 'public',
    _liveSessionPayload: session,
    _dateForCalEvent: date,
    _dateTime: date,
    _timezone: timeZone(),
    ...audience,
  })
  return () => callQuietly('deleteMeeting', id, undefined, 'undo')
}

export const newSeriesId = () => `sesionRepeat_${randomId()}`

/** Moves a session to another time, on the calendars of all who take part as well; they are told. */
export const moveSession = (sessionId: string, date: Date) =>
  callQuietly('editMeeting', {
    _liveSessionId: sessionId,
    _dateForCalEvent: date,
    _dateTime: date,
    _timezone: timeZone(),
  })
