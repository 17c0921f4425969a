import type { PickedVideo } from '@/areas/videos'
import type { SessionTypeCopy } from '@/both/contract/sessionTypes'
import { minutesBetween } from '@/core/helpers/clock'
import { webAddress } from '@/core/helpers/webAddress'
import { t } from '@/i18n'
import { timesFaults } from '@/kit/forms'

export interface SessionValues {
  title: string
  details: string
  type?: SessionTypeCopy
  sessionType: 'online' | 'face2face'
  /** As HH:mm. */
  from: string
  until: string
  /** For online sessions: "live" is a meeting, "session" a video of the library. */
  source: 'live' | 'session'
  url: string
  video?: PickedVideo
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

/**
 * Converts the address of a video to a video for the picker. Sessions and appointment offers store only the address.
 * Returns undefined without an address: sessions in person keep the source "session", but lose the address.
 */
export const videoAt = (url?: string): PickedVideo | undefined =>
  url ? { _id: url, name: t('modals.newevent.LIBRARYVIDEO'), url, description: '' } : undefined

export type Place = Pick<SessionValues, 'sessionType' | 'source' | 'url' | 'video'>

const isOnline = ({ sessionType, source }: Place, wanted: Place['source']) =>
  sessionType === 'online' && source === wanted

export const placeFaults = (place: Place) => ({
  url:
    isOnline(place, 'live') && !!place.url.trim() && !webAddress(place.url) && t('modals.newevent.NOADDRESS'),
  video: isOnline(place, 'session') && !place.video && t('modals.newevent.CHOOSEVIDEO'),
})

/** Returns the address of the video or the meeting of an online session, or an empty text. */
export const addressOf = (place: Place) =>
  (isOnline(place, 'session') ? place.video?.url : isOnline(place, 'live') && webAddress(place.url)) || ''

/** Returns the error messages of the form. */
export const sessionFaults = (session: SessionValues) => ({
  title: !session.title.trim() && t('modals.newevent.NOTITLE'),
  type: !session.type && t('modals.newevent.CHOOSETYPE'),
  ...timesFaults(session.from, session.until),
  ...placeFaults(session),
})

/** Returns the fields to store, without the date and time of the session. */
export const sessionTask = (session: SessionValues) => ({
  title: session.title.trim(),
  details: session.details,
  sessionType: session.sessionType,
  categorySession: session.type!,
  duration: minutesBetween(session.from, session.until),
  ...(session.sessionType === 'online' && { url: addressOf(session), sessionSource: session.source }),
})
