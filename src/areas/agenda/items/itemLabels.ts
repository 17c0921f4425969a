import { seriesIdOf, type AgendaKind } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import { t } from '@/i18n'

/** The fields that say whether an item takes place online. Only sessions and meetings have these fields. */
interface Mode {
  sessionType?: string
  source?: string
  joinURL?: string
  url?: string
}

export const kindLabel = (type: AgendaKind, item: AgendaItem) => {
  const isOnline = (item as Mode).sessionType === 'online'
  if (type === 'privateEvent') return t('modals.newevent.PRIVATE')
  if (type === 'reminder') return t('createEventFlow.REMINDER')
  if (type === 'calEventProf')
    return t(`dashboard.nexttasks.${isOnline ? 'MEETINGONLINE' : 'MEETINGPRESENTIAL'}`)
  return t(`dashboard.nexttasks.${isOnline ? 'ONLINESESSION' : 'PRESENTIALSESSION'}`)
}

/** Returns short labels: "live" or "video" for an online session, and "recurring" for an item of a series. */
export const chipsOf = (type: AgendaKind, item: AgendaItem) => {
  const { sessionType, source } = item as Mode
  const isOnlineSession = type === 'liveSession' && sessionType === 'online'
  return [
    isOnlineSession && t(source === 'session' ? 'dashboard.professionalplan.VIDEO' : 'modals.viewevent.LIVE'),
    seriesIdOf(type, item) && t('dashboard.livesessions.RECURRING'),
  ].filter(chip => typeof chip === 'string' && chip !== '') as string[]
}

/** Returns the link of an online item. Accepts only http and https, because users can type any text. */
export const linkOf = (item: AgendaItem) => {
  const { sessionType, joinURL, url } = item as Mode
  const link = joinURL || url
  return sessionType === 'online' && link && /^https?:\/\//i.test(link) ? link : undefined
}
