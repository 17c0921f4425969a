import { type AgendaKind, seriesIdOf } from '@/both/agendaKinds'
import { formatHour, formatShortDay, formatWeekday, inSentence } from '@/core/helpers/dateTime'
import { dayOf, plannedAt, plannedDay } from '@/core/helpers/days'
import { t } from '@/i18n'
import { endOf, isAllDay } from '../agendaItem'
import { canCopy, type ItemChange, type MoveChoice } from './moving'

const MOVE_KEYS = {
  liveSession: 'MOVESESSION',
  calEventProf: 'MOVECALEVENTPROF',
  privateEvent: 'MOVEPRIVATEEVENT',
  reminder: 'MOVEREMINDER',
} as const
/** Returns the last part of a text key. Sessions have their own texts, and all other kinds share the same texts. */
const nounKey = ({ type }: ItemChange) => (type === 'liveSession' ? 'SESSION' : 'EVENT')

export const titleOfMove = (type: AgendaKind) => t(`modals.moveAgendaEvent.${MOVE_KEYS[type]}`)
export const titleOfChange = (change: ItemChange) =>
  change.stretched ? t(`modals.moveAgendaEvent.UPDATE${nounKey(change)}`) : titleOfMove(change.type)

const hoursOf = ({ item, duration }: ItemChange, date: Date) => {
  if (isAllDay(item)) return t('dashboard.nexttasks.ALLDAY')
  const start = formatHour(date)
  if (duration <= 0) return t('modals.moveAgendaEvent.DURATIONSHORT', { start })
  return t('modals.moveAgendaEvent.DURATION', { start, end: formatHour(endOf({ date, duration })) })
}
/** Returns the old and the new time. The day is left out if only the hour changes. */
export const oldAndNewTime = (change: ItemChange) =>
  [plannedAt(change.item), change.date].map(date => ({
    day: plannedDay(change.item) === dayOf(change.date) ? '' : formatShortDay(date),
    hours: hoursOf(change, date),
  }))

/** Formats minutes as "1h 30 min". */
export const formatDuration = (minutes: number) => {
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60]
  return [hours && `${hours}h`, rest && `${rest} ${t('profileprof.edit.metrics.MINUTES')}`]
    .filter(Boolean)
    .join(' ')
}

/**
 * Returns the old and the new weekday. If the weekday stays the same, returns the old and the new time instead, because
 * the items on the other weekdays of the series move as well.
 */
const weekdaysOf = ({ item, date }: ItemChange) => {
  const before = plannedAt(item)
  const isSame = before.getDay() === date.getDay()
  const nameOf = (day: Date) => (isSame ? formatHour(day) : inSentence(formatWeekday(day)))
  return { originDay: nameOf(before), newDateDay: nameOf(date) }
}

const option = (value: MoveChoice, label: string) => ({ value, label })

/**
 * Returns the options that the user has after dragging an item, such as moving or copying the item. Items of a series
 * have an additional option, which changes the series.
 */
export const choicesOf = (change: ItemChange) => {
  const { item, type, duration, stretched } = change
  const noun = nounKey(change)
  const series = seriesIdOf(type, item)
  if (stretched) {
    const newDate = formatHour(endOf({ date: item.date, duration }))
    const single = t(`modals.moveAgendaEvent.CHANGEDURATIONSINGLE${noun}`, { newDate })
    const all = t(`modals.moveAgendaEvent.CHANGEDURATIONRECURRENT${noun}`, {
      newDate: formatDuration(duration),
    })
    return [
      option('changeDurationSingle', `${single}.`),
      ...(series ? [option('changeDurationRecurrent', `${all}.`)] : []),
    ]
  }
  return [
    option('moveSingle', t(`modals.moveAgendaEvent.MOVEONLY${noun}`)),
    ...(canCopy(type) ? [option('duplicate', t(`modals.moveAgendaEvent.DUPLICATE${noun}`))] : []),
    ...(series
      ? [option('updateRecurrent', t(`modals.moveAgendaEvent.MOVERECURRENT${noun}`, weekdaysOf(change)))]
      : []),
  ]
}

const DONE_KEYS = { moveSingle: 'MOVED', duplicate: 'DUPLICATED', updateRecurrent: 'SERIEMOVED' } as const

export const doneText = (change: ItemChange, choice: MoveChoice) => {
  if (choice in DONE_KEYS) {
    return t(`modals.moveAgendaEvent.${nounKey(change)}${DONE_KEYS[choice as keyof typeof DONE_KEYS]}`)
  }
  return t('modals.viewevent.UPDATEVENT')
}
