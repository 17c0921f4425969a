import { byTime, isAllDay } from '@/areas/agenda'
import type { AgendaKind } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import { addDays, dayOf, plannedDay, type Day } from '@/core/helpers/days'
import { DAYS_AHEAD } from './homeData'

export interface NextItem {
  type: AgendaKind
  item: AgendaItem
}
export interface NextDay {
  day: Day
  items: NextItem[]
}

/** Groups the coming items by day, sorted by time, up to `limit` items in total. */
export const nextDays = (items: readonly NextItem[], now: Date, limit: number): NextDay[] => {
  const [first, until] = [dayOf(now), addDays(now, DAYS_AHEAD)]
  const isComing = ({ item }: NextItem) => {
    if (!isAllDay(item)) return item.date >= now && item.date < until
    return plannedDay(item) >= first && plannedDay(item) <= dayOf(until)
  }
  const byDay = new Map<Day, NextItem[]>()
  for (const one of items.filter(isComing)) {
    const day = plannedDay(one.item)
    byDay.set(day, [...(byDay.get(day) ?? []), one])
  }
  const days = [...byDay].sort(([one], [other]) => (one < other ? -1 : 1))
  let left = limit
  return days.flatMap(([day, all]) => {
    const shown = all.sort((one, other) => byTime(one.item, other.item)).slice(0, left)
    left -= shown.length
    return shown.length ? { day, items: shown } : []
  })
}
