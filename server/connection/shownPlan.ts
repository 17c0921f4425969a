import type { Client } from '@/both/contract/clients'
import type { Selector } from '@/both/selector/types'
import { OF_CLIENTS } from './readable'
import { daysAfter } from '../time/plannedDays'
import { db } from '../store/store'
import { atLocal, dayIn, zoneOf } from '../time/timeZones'

const SETTINGS = {
  fields: { 'preferences.programVisibleDays': 1, 'preferences.archiveCalEvent': 1 },
} as const
/** In days. */
const ARCHIVED_AFTER = 30

/**
 * What clients see of what is planned for them, as the owner has settled it: only so many days ahead, and nothing old
 * that was not done. What they have booked, noted or done always shows.
 */
export function shownPlan({ userId, subscriptionData }: Client): Selector {
  const owner = db.Professionals.findOne(subscriptionData.professionalId, SETTINGS)
  const { programVisibleDays: days, archiveCalEvent: isArchived } = owner?.preferences ?? {}
  if (!days && !isArchived) return {}
  const zone = zoneOf(userId)
  const bounds = <T>(of: (day: string) => T) => ({
    ...(days && { $lt: of(daysAfter(dayIn(zone), days)) }),
    ...(isArchived && { $gte: of(daysAfter(dayIn(zone), -ARCHIVED_AFTER)) }),
  })
  return {
    $or: [
      { day: bounds(day => day) },
      { day: null, date: bounds(day => atLocal(day, 0, zone)) },
      { completed: true },
      { type: { $in: ['liveSession', 'registerActivity'] } },
    ],
  }
}

/** The plans that are meant for the client's eyes already. */
export const openPlans = ({ nutrition }: Client) =>
  (nutrition?.plan ?? []).filter(({ userVisibility }) => userVisibility !== false)
/** What a client sees of them: whoever is archived sees none. */
export const visiblePlans = (client: Client) => (client.subscriptionData.archived ? [] : openPlans(client))

/** The signed-in client's own document, without the plans that are not to be seen yet. */
export const ownDocument = (userId: string) =>
  db.Clients.find({ userId }, OF_CLIENTS.owned).map(client => {
    const plan = visiblePlans(client)
    if (plan.length === (client.nutrition?.plan ?? []).length) return client
    return { ...client, nutrition: { ...client.nutrition, plan } }
  })

/** Clients see nothing of what is planned by a plan that they may not see. */
export const shownMeals = ({ nutrition, subscriptionData }: Client): Selector => {
  if (subscriptionData.archived) return { nutritionPlanId: { $in: [] } }
  const hidden = (nutrition?.plan ?? []).filter(({ userVisibility }) => userVisibility === false)
  return hidden.length ? { nutritionPlanId: { $nin: hidden.map(({ _id }) => _id) } } : {}
}
