import type { CalEvent } from '@/both/contract/calEvents'
import { t, type TextKey } from '@/i18n'

/** The activities by their stored names. "Otro" stands for any other activity, whose name the trainer types. */
const ACTIVITIES = {
  Running: 'modals.editcardio.RUN',
  Walking: 'modals.editcardio.WALK',
  Cycling: 'modals.editcardio.CICLE',
  Elliptical: 'modals.editcardio.ELIPTIC',
  Rower: 'modals.editcardio.ROWING',
  Swimming: 'modals.editcardio.SWIM',
  Stairclimber: 'modals.editcardio.STEPS',
  Series: 'modals.editcardio.SERIES',
  Otro: 'profileprof.edit.metrics.OTHER',
} as const satisfies Record<string, TextKey>
type Activity = keyof typeof ACTIVITIES

export const activityOptions = () =>
  Object.entries(ACTIVITIES).map(([value, label]) => ({ value: value as Activity, label: t(label) }))

export interface CardioValues {
  activity: Activity
  /** The name of an activity that is not in the list. */
  other: string
  cardioText: string
}

type CardioTask = Pick<CalEvent, 'activity' | 'cardioText' | 'title'>

/** Returns the values of the form. A stored activity that is not in the list becomes "Otro", with the title as name. */
export const cardioValues = ({
  activity = 'Running',
  cardioText = '',
  title = '',
}: Partial<CardioTask> = {}): CardioValues => {
  const isListed = Object.hasOwn(ACTIVITIES, activity) && activity !== 'Otro'
  return { activity: isListed ? (activity as Activity) : 'Otro', other: isListed ? '' : title, cardioText }
}

/** Returns the fields to store in an event or on a program's day. */
export const cardioTask = ({ activity, other, cardioText }: CardioValues) => ({
  activity,
  cardioText,
  title: (activity === 'Otro' && other.trim()) || t(ACTIVITIES[activity]),
})
