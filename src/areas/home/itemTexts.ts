import { titleOfEvent } from '@/areas/tasks'
import { formatHour, getDurationString } from '@/core/helpers/dateTime'
import { t } from '@/i18n'
import type { TimelineItem } from './timeline'

export const titleOf = (item: TimelineItem) => {
  const { type, workout, payload } = item
  if (type === 'bodyPhoto') return t('clients.clientside.evolution.IMG')
  if (type === 'bodyStats') return t('library.nutrition.programs.METRICS')
  return workout?.name || payload?.title || titleOfEvent(item)
}

const sessionDetails = ({ date, payload }: TimelineItem) => {
  const place = payload?.sessionType === 'face2face' ? 'PRESENTIAL' : 'ONLINE'
  const start = formatHour(payload?.date ?? date)
  return [start, getDurationString(payload?.duration), t(`dashboard.nexttasks.${place}`)]
}

/** Returns the text below the title of the card. */
export const detailsOf = (item: TimelineItem) => {
  const { type, cardioText } = item
  if (type === 'liveSession') return sessionDetails(item).filter(Boolean).join(' · ')
  if (type === 'registerActivity') return t('clients.clientside.FREEACTIVITY')
  return type === 'cardio' ? (cardioText ?? '') : ''
}

/** Returns the exercises of a workout, and the titles of its blocks. */
export const partsOf = ({ workout }: TimelineItem) =>
  (workout?.exercises ?? []).flatMap(item => {
    if (item.type === 'block') return { isTitle: true, text: item.titleBlock }
    if (item.type === 'simple') return item.removed ? [] : { isTitle: false, text: item.name_provisional }
    if (item.type !== 'superset') return []
    const names = item.supersetExercises.map(member => member.supersetName_provisional).filter(Boolean)
    return { isTitle: false, text: names.join(' + ') }
  })
