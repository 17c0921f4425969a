import type { SessionTypeCopy } from '@/both/contract/sessionTypes'
import { webAddress } from '@/core/helpers/webAddress'
import { t } from '@/i18n'

export interface SessionValues {
  title: string
  details: string
  type?: SessionTypeCopy
  sessionType: 'online' | 'face2face'
  /** As HH:mm. */
  from: string
  until: string
  /** The meeting's address, or the video's. */
  url: string
  source: 'live' | 'session'
}

export const sessionValues = (): SessionValues => ({
  title: '',
  details: '',
  sessionType: 'face2face',
  from: '10:00',
  until: '11:00',
  url: '',
  source: 'live',
})

const minutesOf = (time = '') => {
  const [hours = NaN, minutes = NaN] = time.split(':').map(Number)
  return hours * 60 + minutes
}
export const minutesBetween = ({ from, until }: Pick<SessionValues, 'from' | 'until'>) =>
  minutesOf(until) - minutesOf(from)

/** The texts to show at what is not right. */
export const sessionFaults = (session: SessionValues) => ({
  title: !session.title.trim() && t('modals.newevent.NOTITLE'),
  type: !session.type && t('modals.newevent.CHOOSETYPE'),
  until: !(minutesBetween(session) > 0) && t('modals.newevent.NOEND'),
  url:
    session.sessionType === 'online' &&
    !!session.url.trim() &&
    !webAddress(session.url) &&
    t('modals.newevent.NOADDRESS'),
})

/** What the session is, without its time. */
export const sessionTask = (session: SessionValues) => {
  const isOnline = session.sessionType === 'online'
  return {
    title: session.title.trim(),
    details: session.details,
    sessionType: session.sessionType,
    categorySession: session.type!,
    duration: minutesBetween(session),
    ...(isOnline && { url: webAddress(session.url) ?? '', sessionSource: session.source }),
  }
}
