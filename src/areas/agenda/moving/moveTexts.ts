import { type AgendaKind, seriesIdOf } from '@/both/agendaKinds'
import { formatHour, formatShortDay, formatWeekday, inSentence } from '@/core/helpers/dateTime'
import { dayOf, plannedAt, plannedDay } from '@/core/helpers/days'
import { t } from '@/i18n'
import { endOf, isAllDay } from '../agendaItem'
import type { Change, Choice } from './moving'

const MOVE = {
  liveSession: 'MOVESESSION',
  calEventProf: 'MOVECALEVENTPROF',
  privateEvent: 'MOVEPRIVATEEVENT',
  reminder: 'MOVEREMINDER',
} as const
/** The last part of the text keys. Sessions have their own texts, all other kinds share one set. */
const nounOf = ({ type }: Change) => (type === 'liveSession' ? 'SESSION' : 'EVENT')

export const titleOfMove = (type: AgendaKind) => t(`modals.moveAgendaEvent.${MOVE[type]}`)
export const titleOfChange = (change: Change) =>
  change.stretched ? t(`modals.moveAgendaEvent.UPDATE${nounOf(change)}`) : titleOfMove(change.type)

const hoursOf = ({ item, duration }: Change, date: Date) => {
  if (isAllDay(item)) return t('dashboard.nexttasks.ALLDAY')
  const start = formatHour(date)
  if (duration <= 0) return t('modals.moveAgendaEvent.DURATIONSHORT', { start })
  return t('modals.moveAgendaEvent.DURATION', { start, end: formatHour(endOf({ date, duration })) })
}
/** Returns the old and the new time. Leaves out the day if it stays the same. */
export const placesOf = (change: Change) =>
  [plannedAt(change.item), change.date].map(date => ({
    day: plannedDay(change.item) === dayOf(change.date) ? '' : formatShortDay(date),
    hours: hoursOf(change, date),
  }))

/** Formats minutes as "1h 30 min". */
export const lengthOf = (minutes: number) => {
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60]
  return [hours && `${hours}h`, rest && `${rest} ${t('profileprof.edit.metrics.MINUTES')}`]
    .filter(Boolean)
    .join(' ')
}

/** Returns the old and the new weekday. Adds the times if the weekday stays the same. */
const weekdaysOf = ({ item, date }: Change) => {
  const before = plannedAt(item)
  const isSame = before.getDay() === date.getDay()
  const nameOf = (day: Date) => inSentence(formatWeekday(day)) + (isSame ? ` (${formatHour(day)})` : '')
  return { originDay: nameOf(before), newDateDay: nameOf(date) }
}

const option = (value: Choice, label: string) => ({ value, label })

/** Returns the choices for a dragged item. Only items of a series have choices that change the series. */
export const choicesOf = (change: Change) => {
  const { item, type, duration, stretched } = change
  const noun = nounOf(change)
  const series = seriesIdOf(type, item)
  if (stretched) {
    const newDate = formatHour(endOf({ date: item.date, duration }))
    const single = t(`modals.moveAgendaEvent.CHANGEDURATIONSINGLE${noun}`, { newDate })
    const all = t(`modals.moveAgendaEvent.CHANGEDURATIONRECURRENT${noun}`, { newDate: lengthOf(duration) })
    return [
      option('changeDurationSingle', `${single}.`),
      ...(series ? [option('changeDurationRecurrent', `${all}.`)] : []),
    ]
  }
  return [
    option('moveSingle', t(`modals.moveAgendaEvent.MOVEONLY${noun}`)),
    option('duplicate', t(`modals.moveAgendaEvent.DUPLICATE${noun}`)),
    ...(series
      ? [option('updateRecurrent', t(`modals.moveAgendaEvent.MOVERECURRENT${noun}`, weekdaysOf(change)))]
      : []),
  ]
}

const DONE = { moveSingle: 'MOVED', duplicate: 'DUPLICATED', updateRecurrent: 'SERIEMOVED' } as const

export const doneText = (change: Change, choice: Choice) => {
  if (choice in DONE) {
    return t(`modals.moveAgendaEvent.${nounOf(change)}${DONE[choice as keyof typeof DONE]}`)
  }
  return t('modals.viewevent.UPDATEVENT')
}
