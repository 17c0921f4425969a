/**
 * Builds the entries of a client's month as trainers see it: tasks, nutrition plans, reminders, programs, and the dates
 * of the subscription.
 */
import { isUnpaid } from '@/both/clientSubscription'
import type { Reminder } from '@/both/contract/teamItems'
import type { Client } from '@/both/contract/clients'
import { formatHour } from '@/core/helpers/dateTime'
import { plannedAt, plannedDay, startOfDay } from '@/core/helpers/days'
import { t, type TextKey } from '@/i18n'
import type { Period } from '@/kit/calendar'
import {
  generateEventBackground,
  generateEventElement,
  type CalendarItem,
  type ClientCalendarEntry,
} from '../entries'
import { programDays, programName } from '@/areas/programs'
import { endDateOf } from '@/areas/subscriptions'
import { weeksText, type ItemType } from '@/areas/tasks'

/** The filters of the month. All items that a program has added belong to the filter for programs. */
export const FILTERS = {
  workcheck: 'clients.clientside.planification.TRAINING',
  nutritioncheck: 'generalwords.NUTRY',
  evolutioncheck: 'generalwords.EVOLUTION',
  comunicationcheck: 'termnsconditions.SERVICES13',
  programscheck: 'clients.clientside.planification.PROGRAMS',
} as const satisfies Record<string, TextKey>
export type Filter = keyof typeof FILTERS

const FILTER_OF: Partial<Record<ItemType, Filter>> = {
  registerActivity: 'workcheck',
  videoSession: 'workcheck',
  liveSession: 'workcheck',
  cardio: 'workcheck',
  workout: 'workcheck',
  bodyStats: 'evolutioncheck',
  bodyPhoto: 'evolutioncheck',
  programMsg: 'comunicationcheck',
  programForm: 'comunicationcheck',
  nutritionPlan: 'nutritioncheck',
}

/** Returns the filter to which an item belongs. */
export const filterOf = ({ type, programOrigin }: { type: ItemType; programOrigin?: string }) =>
  programOrigin ? 'programscheck' : FILTER_OF[type]

/** Combines the nutrition plans of a day into one entry with all their names. */
const combineNutritionPlans = (items: readonly CalendarItem[]) => {
  const meals = items.filter(({ type }) => type === 'nutritionPlan')
  return items.flatMap(item => {
    if (item.type !== 'nutritionPlan') return item
    const ofDay = meals.filter(other => plannedDay(other) === plannedDay(item))
    const names = ofDay.map(({ title }) => title).join(', ')
    return item === ofDay[0] ? { ...item, title: t('generalwords.NUTRY'), msgText: names } : []
  })
}

/** Whether the item passes the filters. Without filters, all items do. */
export const isShown = (filters: readonly Filter[]) => (item: CalendarItem) =>
  !filters.length || filters.includes(filterOf(item)!)

/** Returns the entries of the items that pass the filters. */
export const monthEntries = (items: readonly CalendarItem[], filters: readonly Filter[]) =>
  combineNutritionPlans(items)
    .filter(isShown(filters))
    .flatMap(item => [generateEventElement(item) ?? [], generateEventBackground(item) ?? []].flat())

export const entryOfReminder = ({ _id, title, day, date, allDay }: Reminder): ClientCalendarEntry => ({
  id: _id,
  title: allDay ? title : `${formatHour(date)} ${title}`,
  start: plannedAt({ day, date }),
  allDay: true,
  order: 'y',
  item: {
    eventoID: _id,
    type: 'reminder',
    icon: 'misc-flag',
    color: '#9db9f0',
    completed: false,
    report: false,
  },
})

/** Returns the entry for a date of the subscription. Returns an empty list if there is no date. */
const subscriptionEntry = (id: string, title: string, start?: Date): ClientCalendarEntry[] =>
  start
    ? [
        {
          id,
          title,
          start,
          allDay: true,
          order: 'y',
          item: {
            eventoID: '',
            type: 'subscription',
            icon: 'misc-wallet',
            color: '#8fb8f0',
            completed: false,
            report: false,
          },
        },
      ]
    : []

/** Returns the text for the end of the period: the subscription ends, has to be paid, or is renewed. */
const periodEndText = (subscription: Client['subscriptionData']) => {
  if (subscription.cancel_at_period_end) return t('clients.clientside.planification.ENDSUS')
  return t(`clients.clientside.planification.${isUnpaid(subscription) ? 'PAYSUS' : 'RENSUS'}`)
}

/**
 * Returns entries for the start and the renewal (or end) of the client's subscription. If the last payment was refused,
 * the second entry is the last day to pay. The days after the client was archived get a background color.
 */
export const subscriptionEntries = ({ subscriptionData }: Client, shown?: Period): ClientCalendarEntry[] => {
  const { planActiveDate, archivedAt } = subscriptionData
  const notes = planActiveDate
    ? [
        ...subscriptionEntry(
          'subscriptionStart',
          t('clients.clientside.planification.INITSUS'),
          planActiveDate,
        ),
        ...subscriptionEntry(
          'subscriptionRenewal',
          periodEndText(subscriptionData),
          endDateOf(subscriptionData),
        ),
      ]
    : []
  if (!archivedAt || !shown || archivedAt >= shown.end) return notes
  const [shade] = subscriptionEntry('archived', '', archivedAt)
  return [...notes, { ...shade!, end: shown.end, background: true, color: '#f05050' }]
}

/**
 * Returns a bar for each program, from its first to its last day. The bars are above the tasks of a day, because bars
 * below the tasks could be cut off.
 */
export const programBars = ({ programs = [] }: Client, filters: readonly Filter[]): ClientCalendarEntry[] =>
  filters.length && !filters.includes('programscheck')
    ? []
    : programs
        .filter(({ removed }) => !removed)
        .map(({ idClientProgram, weeksCounter, ...program }) => ({
          id: idClientProgram,
          title: `${programName(program)} (${weeksText(weeksCounter)}) · ${t('clients.clientside.planification.JUSTVISIBLE')}`,
          start: startOfDay(programDays(program).start),
          end: startOfDay(programDays(program).end),
          allDay: true,
          order: '0',
          item: {
            eventoID: idClientProgram,
            type: 'program',
            icon: 'misc-calendar-1',
            color: '#7d7d7d',
            completed: false,
            report: false,
          },
        }))

/** Returns the highest number of programs that run on the same day. */
export const maxSimultaneousPrograms = (bars: readonly ClientCalendarEntry[], shown?: Period) => {
  const visibleBars = bars.filter(({ start, end }) => shown && start < shown.end && end! > shown.start)
  return Math.max(
    0,
    ...visibleBars.map(
      ({ start: day }) => visibleBars.filter(bar => bar.start <= day && bar.end! > day).length,
    ),
  )
}
