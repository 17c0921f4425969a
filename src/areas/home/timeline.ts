/**
 * The client's own calendar as an endless list of days. Each kind of item has its own subscription, limited to a number
 * of items. The limit grows when the user nears the end. `groupByDay` leaves out days that may be incomplete.
 */
import { computed, effectScope, ref, watch, type EffectScope } from 'vue'
import type { CalendarItem } from '@/areas/calendar'
import type { Reminder } from '@/both/contract/teamItems'
import type { CalEvent } from '@/both/contract/calEvents'
import { CalEvents, CalEventsNutrition, Reminders } from '@/collections'
import { accounts, subscribe } from '@/core/connection'
import { startOfDay, type Day } from '@/core/helpers/days'
import { isReturning } from '@/core/routing'
import { groupByDay, type DayGroup } from './dayGroups'
import { useToday } from '@/core/helpers/useNow'

/** An event, or the nutrition plan of a day. */
export type TimelineItem = CalendarItem &
  Pick<CalEvent, 'cardioText' | 'resultCardio' | 'communityOriginName'> & { nutritionPlanId?: string }
type Entry = TimelineItem | (Reminder & { type: 'reminder' })

const INITIAL_DAYS = 10
const MORE_DAYS = 5
/** How many items of each kind to load for every visible day. */
const ITEMS_PER_DAY = 2

type Direction = 1 | -1

/** Subscribes to the coming events, nutrition plans and reminders (1), or to past events (-1). */
const subscribeItems = (direction: Direction, today: () => Day, limit: () => number) => {
  const from = () => startOfDay(today())
  const nearest = () => [accounts.userId.value, direction, from(), limit(), today()] as const
  const events = subscribe('calEvents', () => [...nearest()])
  const eventPage = { of: events, items: () => events.find(CalEvents) as readonly unknown[] as Entry[] }
  if (direction === -1) return [eventPage]
  const meals = subscribe('calEventsNutritionClient', () => [...nearest()])
  const reminders = subscribe('clientReminders', () => [from(), limit(), today()])
  return [
    eventPage,
    { of: meals, items: () => meals.find(CalEventsNutrition) as readonly unknown[] as Entry[] },
    {
      of: reminders,
      items: () => reminders.find(Reminders).map((each): Entry => ({ ...each, type: 'reminder' })),
    },
  ]
}

const separateReminders = ({ day, items }: DayGroup<Entry>) => ({
  day,
  items: items.filter(item => item.type !== 'reminder'),
  reminders: items.filter(item => item.type === 'reminder'),
})

const createTimeline = (direction: Direction) => {
  const days = ref(INITIAL_DAYS)
  const today = useToday()
  const limit = () => days.value * ITEMS_PER_DAY
  const pages = subscribeItems(direction, () => today.value, limit)

  /** The number of days that are already loaded. Lower than `days` while more days are loading. */
  const loadedDays = ref(0)
  watch(
    [() => pages.every(({ of }) => of.ready), days],
    ([areReady, asked]) => areReady && (loadedDays.value = asked),
    { immediate: true, flush: 'post' },
  )

  const groups = computed(() => {
    const filled = pages.map(page => {
      const items = page.items()
      return { items, isFull: items.length >= (loadedDays.value * ITEMS_PER_DAY || 1) }
    })
    return {
      days: groupByDay<Entry>(filled, direction).map(separateReminders),
      hasMore: filled.some(({ isFull }) => isFull),
    }
  })
  const isLoaded = computed(() => pages.every(({ of }) => of.ready) || groups.value.days.length > 0)
  return {
    today,
    isLoaded,
    error: computed(() => pages.find(({ of }) => of.error)?.of.error),
    days: computed(() => groups.value.days.slice(0, days.value)),
    hasMore: computed(() => groups.value.hasMore || groups.value.days.length > days.value),
    /**
     * The key of the last element in `TimelineDays`, which loads more days when it becomes visible. Changes with every
     * response, so that the element is created again.
     */
    step: loadedDays,
    showMore: () => {
      if (loadedDays.value === days.value) days.value += MORE_DAYS
    },
    showFirstDays() {
      days.value = INITIAL_DAYS
    },
  }
}

/** The timelines that the client has opened. */
const opened = new Map<Direction, { scope: EffectScope; timeline: ReturnType<typeof createTimeline> }>()
accounts.onSignOut(() => {
  for (const { scope } of opened.values()) scope.stop()
  opened.clear()
})

/**
 * Loads a timeline, which then stays loaded until sign-out. A client who returns to it sees the same days, also if the
 * device is offline, and a new day has begun. After an error, loads the timeline again.
 */
const loadTimeline = (direction: Direction) => {
  const known = opened.get(direction)
  if (known && !known.timeline.error.value) return known.timeline
  known?.scope.stop()
  const scope = effectScope(true)
  const timeline = scope.run(() => createTimeline(direction))!
  opened.set(direction, { scope, timeline })
  return timeline
}

/** Loads the first days before the server has confirmed who the user is, which saves time. */
export const preloadTimeline = () => void loadTimeline(1)

/** The client's own calendar as a list of days: from today on (1), or backwards from yesterday (-1). */
export const useTimeline = (direction: Direction) => {
  const timeline = loadTimeline(direction)
  if (!isReturning()) timeline.showFirstDays()
  return timeline
}
