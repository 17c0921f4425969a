import type { Choice } from '@/areas/programs'
import { sessionFaults, sessionTask, type SessionValues } from '@/areas/calendar'
import { atTime, type Day } from '@/core/helpers/days'
import { datesOf, faultsOf, type Repetition } from '@/core/helpers/repetition'
import { t } from '@/i18n'
import { sentParticipants } from './participants'
import { createSession, newSeriesId } from './sessions'

export interface NewSessionValues {
  day?: Day
  session: SessionValues
  /** Where it is, face to face. */
  location: string
  /** Who leads it. */
  owner?: string
  /** Whether clients can book it: none, all, or those with tags. */
  bookableBy: 'false' | 'true' | 'trueTag'
  /** As typed. */
  limit: string
  /** The ids of tags. */
  tags: string[]
  useVoucher: boolean
  repetition: Repetition
  participants: Choice
}

export const startOf = ({ day, session }: NewSessionValues) => atTime(day!, session.from)

export const newSessionFaults = (values: NewSessionValues) => {
  const { day, session, bookableBy, limit, tags, repetition } = values
  const isWrongRule = Object.values(faultsOf(repetition, day)).some(Boolean)
  return {
    day: !day && t('modals.workoutModal.INVALIDDATE'),
    session: Object.values(sessionFaults(session)).some(Boolean) && t('modals.newevent.INCOMPLETE'),
    limit: bookableBy !== 'false' && !/^[1-9]\d*$/.test(limit.trim()) && t('modals.newsession.NOLIMIT'),
    tags: bookableBy === 'trueTag' && !tags.length && t('modals.multipleAsign.NOTAGSTEXT'),
    repetition: isWrongRule && t('modals.newevent.INCOMPLETE'),
  }
}

/** One call for each date. */
export const callsFor = (values: NewSessionValues) => {
  const { session, location, owner, bookableBy, limit, tags, useVoucher } = values
  const dates = datesOf(values.repetition, startOf(values), { withLastDay: true })
  const { participants, inverseSearch, clientsTag } = sentParticipants(values.participants)
  const isPublic = bookableBy !== 'false'
  const content = {
    ...sessionTask(session),
    ...(session.sessionType === 'face2face' && { location: location.trim() }),
    participants,
    public: isPublic,
    ...(isPublic && { limit: Number(limit), useVoucher }),
    ...(dates.length > 1 && { repeatSession: newSeriesId() }),
  }
  const audience = {
    _tagsSelected: bookableBy === 'trueTag' ? tags : ('public' as const),
    _profId: owner,
    _inverseSearch: inverseSearch,
    _clientsTag: clientsTag,
  }
  return dates.map(date => () => createSession(content, date, audience))
}
