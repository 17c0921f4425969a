/** Calculates the labels of the axes for `LineChart`. */
import { formatShortDay, formatShortMonth } from '@/core/helpers/dateTime'
import { dayAfter, type Day } from '@/core/helpers/days'

const DAY_IN_MS = 24 * 3_600_000
/** Returns the number of days since 1970. */
export const dayNumber = (day: Day) => Date.parse(day) / DAY_IN_MS

const MAX_STEPS = 5
/**
 * Returns the distance between two labels: 1, 2 or 5 times a power of ten, so that at most five steps cover the span.
 */
const roundStep = (span: number) => {
  const power = 10 ** Math.floor(Math.log10(span / MAX_STEPS))
  return [1, 2, 5, 10].map(factor => factor * power).find(step => step * MAX_STEPS >= span * 0.999_999)!
}

/** Returns round numbers for the labels of the vertical axis. All values are between the first and the last number. */
export const valueTicks = (values: readonly number[]) => {
  if (!values.some(Boolean)) return [0, 1]
  let [low, high] = [Math.min(...values), Math.max(...values)]
  // If all values are the same, shows the line in the middle of the chart.
  if (low === high) [low, high] = [low - Math.abs(low) / 20, high + Math.abs(high) / 20]
  const step = roundStep(high - low)
  const first = Math.floor(low / step)
  const last = Math.max(Math.ceil(high / step), first + 1)
  return Array.from({ length: last - first + 1 }, (_, at) => Number(((first + at) * step).toPrecision(12)))
}

const firstOfMonth = (month: number) =>
  `${Math.floor(month / 12)}-${String((month % 12) + 1).padStart(2, '0')}-01` as Day
const monthOf = (day: Day) => Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7)) - 1

/** Returns the labels of the horizontal axis: days, or months if the span is 70 days or more. */
export const dayTicks = (first: Day, last: Day, most: number) => {
  const span = dayNumber(last) - dayNumber(first)
  if (span < 70) {
    const step = Math.max(1, Math.ceil((span + 1) / most))
    const days = Array.from({ length: Math.floor(span / step) + 1 }, (_, at) => dayAfter(first, at * step))
    return days.map(day => ({ day, label: formatShortDay(day).slice(0, 5) }))
  }
  const months = monthOf(last) - monthOf(first)
  const step = Math.ceil(months / most)
  const days = Array.from({ length: Math.ceil(months / step) }, (_, at) =>
    firstOfMonth(monthOf(first) + 1 + at * step),
  )
  return days.filter(day => day <= last).map(day => ({ day, label: formatShortMonth(day) }))
}

export interface ChartPoint {
  day: Day
  value: number
}
