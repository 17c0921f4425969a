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
import { startOfDay, today, updateToday, type Day } from '@/core/helpers/days'
import { isReturning } from '@/core/routing'
import { groupByDay, type DayGroup } from './dayGroups'

/** An event, or the nutrition plan of a day. */
export type TimelineItem = CalendarItem &
  Pick<CalEvent, 'cardioText' | 'resultCardio' | 'communityOriginName'> & { nutritionPlanId?: string }
type Entry = TimelineItem | (Reminder & { type: 'reminder' })

const INITIAL_DAYS = 10
const MORE_DAYS = 5
/** How many items of each kind to load for every visible day. */
const ITEMS_PER_DAY = 2

type Direction = 1 | -1
/**
 * The number of visible days from today on (1), and before today (-1). Stored here, so that a client who opens an item
 * and returns sees the same days.
 */
const shownDays = { 1: ref(INITIAL_DAYS), [-1]: ref(INITIAL_DAYS) }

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
  const days = shownDays[direction]
  const day = computed(today)
  const limit = () => days.value * ITEMS_PER_DAY
  const pages = subscribeItems(direction, () => day.value, limit)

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
    today: day,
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
  }
}

let coming: { scope: EffectScope; timeline: ReturnType<typeof createTimeline> } | undefined
accounts.onSignOut(() => {
  coming?.scope.stop()
  coming = undefined
})

/**
 * Loads the coming days before the server has confirmed who the user is, which saves time. They stay loaded until
 * sign-out, so that a client who returns sees them also offline, even if a new day has begun. After an error, they are
 * loaded again.
 */
export const preloadTimeline = () => {
  if (coming && !coming.timeline.error.value) return coming.timeline
  coming?.scope.stop()
  const scope = effectScope(true)
  coming = { scope, timeline: scope.run(() => createTimeline(1))! }
  return coming.timeline
}

/** The client's own calendar as a list of days: from today on (1), or backwards from yesterday (-1). */
export const useTimeline = (direction: Direction) => {
  // A phone that has just resumed the app may still show the day before.
  updateToday()
  if (!isReturning()) shownDays[direction].value = INITIAL_DAYS
  return direction === 1 ? preloadTimeline() : createTimeline(direction)
}
