import type { PeopleSelection } from '@/areas/sharing'
import { sessionFaults, sessionTask, type SessionValues } from '@/areas/tasks'
import { atTime, type Day } from '@/core/helpers/days'
import { datesOf, type Repetition } from '@/core/helpers/repetition'
import { t } from '@/i18n'
import { repetitionFault } from '@/kit/forms'
import { audienceOf, bookableFaults, termsOf, type Bookable } from './bookable'
import { sentParticipants } from '../participants/participants'
import { createSessions } from './sessions'

export interface NewSessionValues extends Bookable {
  day?: Day
  session: SessionValues
  /** Only for sessions in person. */
  location: string
  /** The professional id of the team member who leads the session. */
  owner?: string
  repetition: Repetition
  participants: PeopleSelection
}

export const startOf = ({ day, session }: NewSessionValues) => atTime(day!, session.from)

export const datesFor = (values: NewSessionValues) =>
  datesOf(values.repetition, startOf(values), { withLastDay: true })

export const newSessionFaults = (values: NewSessionValues) => {
  const { day, session, repetition } = values
  return {
    day: !day && t('modals.workoutModal.INVALIDDATE'),
    session: Object.values(sessionFaults(session)).some(Boolean) && t('modals.newevent.INCOMPLETE'),
    ...bookableFaults(values),
    repetition: repetitionFault(repetition, day),
  }
}

export const saveSessions = (values: NewSessionValues) => {
  const { session, location, owner } = values
  const { participants, inverseSearch, clientsTag } = sentParticipants(values.participants)
  const content = {
    ...sessionTask(session),
    ...(session.sessionType === 'face2face' && { location: location.trim() }),
    participants,
    ...termsOf(values),
  }
  const audience = {
    ...audienceOf(values),
    _profId: owner,
    _inverseSearch: inverseSearch,
    _clientsTag: clientsTag,
  }
  return createSessions(content, datesFor(values), audience)
}
