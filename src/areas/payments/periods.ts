import { dayAfter, today, weekOf, type Day } from '@/core/helpers/days'

/** A range of days that includes `from` and `to`. Without `from`, the range has no beginning. */
export interface Period {
  from?: Day
  to: Day
}

const lastDays = (count: number) => (day: Day) => ({ from: dayAfter(day, 1 - count), to: day })
const firstOf = (day: Day, month: number) => `${day.slice(0, 5)}${String(month).padStart(2, '0')}-01` as Day
const monthOf = (day: Day) => Number(day.slice(5, 7))

const PERIODS = {
  today: lastDays(1),
  yesterday: day => ({ from: dayAfter(day, -1), to: dayAfter(day, -1) }),
  lastMonday: day => ({ from: weekOf(day)[0], to: day }),
  lastFirstOfMonth: day => ({ from: firstOf(day, monthOf(day)), to: day }),
  lastTrimester: day => ({ from: firstOf(day, monthOf(day) - ((monthOf(day) - 1) % 3)), to: day }),
  lastFirstOfJanuary: day => ({ from: firstOf(day, 1), to: day }),
  lastSevenDays: lastDays(7),
  lastThirtyDays: lastDays(30),
  lastNinetyDays: lastDays(90),
  lastYear: lastDays(366),
  future: day => ({ from: day, to: dayAfter(day, 366) }),
  all: day => ({ to: day }),
} satisfies Record<string, (today: Day) => Period>

export type PeriodName = keyof typeof PERIODS
export const PERIOD_NAMES = Object.keys(PERIODS) as PeriodName[]

export const periodOf = (name: PeriodName, day = today()): Period => PERIODS[name](day)
