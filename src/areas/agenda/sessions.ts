import type { NewSession } from '@/both/contract/agenda'
import type { MethodArgs } from '@/both/contract'
import { randomId } from '@/both/ids'
import { callQuietly } from '@/core/connection'

type Meeting = MethodArgs<'createMeeting'>[0]
/** Who can book it, who leads it, and whether the participants are those who stay out. */
type Audience = Pick<Meeting, '_profId' | '_tagsLogic' | '_inverseSearch' | '_clientsTag'> &
  Partial<Pick<Meeting, '_tagsSelected'>>

export const timeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone

/**
 * Makes a session and puts it on the calendars of those who take part: both or neither. Gives what takes it back,
 * without a word to them. A series is one call for each date, with the same `repeatSession`.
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
  const takeBack = () => callQuietly('deleteMeeting', id)
  try {
    const { _profId } = audience
    await callQuietly('programLiveSession', { _dateForCalEvent: date, _liveSessionId: id, _profId })
  } catch (refusal) {
    await takeBack()
    throw refusal
  }
  return takeBack
}

export const newSeriesId = () => `sesionRepeat_${randomId()}`

/** Moves a session to another time, on the calendars of all who take part as well. */
export const moveSession = (sessionId: string, date: Date) =>
  callQuietly('editMeeting', {
    _liveSessionId: sessionId,
    _dateForCalEvent: date,
    _dateTime: date,
    _timezone: timeZone(),
  })
