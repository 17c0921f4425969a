import type { Client } from '@/both/contract/clients'
import { storedDay } from '@/both/days'
import type { Selector } from '@/both/selector/types'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields } from '../../rights/readable'
import { membersOf } from '../../rights/rights'
import { findNearest, localDayOf } from '../../time/plannedDays'
import { asShown, TEAM_EVENT_TYPES, shownMeals, shownPlan } from '../../rights/shownPlan'
import { between } from '../../store/between'
import { db } from '../../store/store'
import { thisMinute } from '../../time/clock'

const visibleEvents = (client: Client): Selector => ({
  clientId: client._id,
  removed: { $ne: true },
  ...shownPlan(client),
})

const visibleMeals = (client: Client): Selector => ({ ...visibleEvents(client), ...shownMeals(client) })

export const methods = defineMethods({
  clearTaskMark({ client }) {
    if (!client?.notifications?.task) return
    db.Clients.change(client._id, draft => (draft.notifications = { ...draft.notifications, task: false }))
  },
})

export const publications = definePublications({
  calEvents(caller, requestedId, direction, date = thisMinute(), limit, day) {
    const { client, userId } = caller
    if (!client || userId !== requestedId) return {}
    const wanted = { ...visibleEvents(client), type: { $nin: TEAM_EVENT_TYPES } }
    const nearest = { ...localDayOf({ userId }, { day, date }), direction, limit }
    return { CalEvents: asShown(caller, findNearest(db.CalEvents, wanted, nearest)) }
  },
  calEventsNutritionClient({ client, userId }, requestedId, direction, date = thisMinute(), limit, day) {
    if (!client || userId !== requestedId) return {}
    const nearest = { ...localDayOf({ userId }, { day, date }), direction, limit }
    return { CalEventsNutrition: findNearest(db.CalEventsNutrition, visibleMeals(client), nearest) }
  },
  calEventsNutritionScheduleClient({ client }, requestedId, from, until) {
    if (!client || (requestedId && requestedId !== client._id)) return {}
    const wanted = { ...visibleMeals(client), ...between(from, until) }
    return { CalEventsNutrition: db.CalEventsNutrition.find(wanted) }
  },
  calEventsNutritionClientCalendar({ client, userId }, requestedId, date) {
    if (!client || userId !== requestedId) return {}
    const day = new Date(storedDay(date))
    return {
      CalEventsNutrition: db.CalEventsNutrition.find({ ...visibleMeals(client), ...between(day, day) }),
    }
  },
  clientReminders({ client, userId }, date, limit, day) {
    if (!client) return {}
    const wanted = { removed: { $ne: true }, ...remindersFor(client) }
    const nearest = { ...localDayOf({ userId }, { day, date }), direction: 1 as const, limit }
    return { Reminders: findNearest(db.Reminders, wanted, nearest, OF_REMINDERS) }
  },
  calEventsCompleted({ client, userId }, requestedId) {
    const done = { clientId: client?._id, completed: true, removed: { $ne: true } }
    const completed =
      client && userId === requestedId ? db.CalEvents.find(done, selectFields(['_id'])).length : 0
    return { counts: { completed } }
  },
})

/** The fields of a reminder that a client may read. Clients must not see the other participants. */
export const OF_REMINDERS = selectFields(['title', 'details', 'day', 'date', 'allDay', 'duration'])

/**
 * Selects the reminders for a client. The participants of a reminder can be single clients, all clients except some, or
 * all clients with a tag. The last two kinds only include clients whom the owner of the reminder looks after.
 */
export function remindersFor({ _id, tags = [], subscriptionData }: Client): Selector {
  const { professionalId, collaboratorId = [] } = subscriptionData
  const tagIds = db.Tags.find({ professionalId, name: { $in: tags } }, selectFields(['_id'])).map(
    tag => tag._id,
  )
  const byCarers = { owner: { $in: [professionalId, ...collaboratorId] } }
  return {
    owner: { $in: membersOf(professionalId) },
    $or: [
      { participants: _id, inverseSearch: { $ne: true } },
      { participants: { $ne: _id }, inverseSearch: true, ...byCarers },
      { clientsTag: { $in: tagIds }, ...byCarers },
    ],
  }
}
