import type { CalEvent, CalEventType } from '@/both/contract/calEvents'
import { translateStoredWord } from '@/core/helpers/lang'
import type { IconName } from '@/kit/icons'

/** The kinds of items in a calendar. Nutrition plans are stored separately, but listed with the events. */
export type ItemType = CalEventType | 'nutritionPlan'

interface Kind {
  color: string
  icon: IconName
  /** Items of the same day are sorted by this letter. Those with the same letter are in planned order. */
  order: string
}

export const KINDS: Record<ItemType, Kind> = {
  cardio: { color: '#ff3366', icon: 'fitness-run', order: 'a' },
  registerActivity: { color: '#4a4a4a', icon: 'fitness-flame', order: 'a' },
  workout: { color: 'orange', icon: 'fitness-dumbell', order: 'a' },
  programForm: { color: '#145c46', icon: 'misc-form', order: 'd' },
  nutritionPlan: { color: '#51b8b2', icon: 'fitness-nutrition-line', order: 'd' },
  videoSession: { color: '#de997c', icon: 'misc-play', order: 'a' },
  archiveClient: { color: '#ffaeae', icon: 'misc-archive', order: 'd' },
  bodyStats: { color: '#61cdff', icon: 'misc-ruler', order: 'a' },
  bodyPhoto: { color: '#61cdff', icon: 'misc-camera', order: 'a' },
  liveSession: { color: 'var(--type-color)', icon: 'misc-videocamera-outline-1', order: 'g' },
  programMsg: { color: '#a845d6', icon: 'misc-message', order: 'h' },
  nextProgramStart: { color: 'black', icon: 'misc-arrow-long-right', order: 'x' },
}

/**
 * Returns the title of an event. Standard titles are translated. Titles of activities are not, because clients have
 * typed them.
 */
export const titleOfEvent = ({ type, title }: Pick<CalEvent, 'title'> & { type: ItemType }) =>
  type === 'registerActivity' ? title : translateStoredWord(title)

const MAX_PREVIEW_LENGTH = 60

/** Returns the lines for an item in a list of tasks: the title and, for messages, the first 60 characters. */
export const linesOf = ({
  msgText = '',
  ...event
}: Pick<CalEvent, 'title' | 'msgText'> & { type: ItemType }) => {
  const text = msgText.trim().replace(/\s+/g, ' ')
  const preview = text.length > MAX_PREVIEW_LENGTH ? `${text.slice(0, MAX_PREVIEW_LENGTH).trim()}…` : text
  return [titleOfEvent(event), preview].filter(Boolean)
}

const isFaceToFace = ({ payload }: Pick<CalEvent, 'payload'>) => payload?.sessionType === 'face2face'
export const iconOf = (event: { type: ItemType } & Pick<CalEvent, 'payload'>) =>
  event.type === 'liveSession' && isFaceToFace(event) ? 'misc-location' : KINDS[event.type].icon
