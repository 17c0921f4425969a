import { isPutThereLate } from '@/both/bookingLimits'
import type { CalEvent, CalEventType } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import type { LiveSession } from '@/both/contract/liveSessions'
import { eventsAskingFor } from '@/both/eventKinds'
import type { Selector } from '@/both/selector/types'
import type { Caller } from './caller'
import { OF_CLIENTS } from './readable'
import { daysAfter } from '../time/plannedDays'
import { db } from '../store/store'
import { atLocal, dayIn, zoneOf } from '../time/timeZones'

const SETTINGS = {
  fields: { 'preferences.programVisibleDays': 1, 'preferences.archiveCalEvent': 1 },
} as const
/** In days. */
const ARCHIVED_AFTER = 30

/** Whoever is archived keeps what was done, and trains by nothing new. */
const TO_TRAIN: Selector = { type: { $in: eventsAskingFor('training') }, completed: { $ne: true } }
const closedFor = ({ subscriptionData }: Client) => (subscriptionData.archived ? [TO_TRAIN] : [])

/**
 * What clients see of what is planned for them, as the owner has settled it: only so many days ahead, and nothing old
 * that was not done. What they have booked, noted or done always shows.
 */
export const shownPlan = (client: Client): Selector => ({
  ...shownDays(client),
  $nor: closedFor(client),
})

function shownDays({ userId, subscriptionData }: Client): Selector {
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

export const OF_THE_TEAM: CalEventType[] = ['nextProgramStart', 'archiveClient', 'programMsg', 'programForm']
/** Clients read no message before it is sent, and not that they will be archived. */
const NOT_YET: Selector = { type: { $in: OF_THE_TEAM }, completed: false }
const shownTo = (client: Client): Selector => ({
  ...shownDays(client),
  $nor: [NOT_YET, ...closedFor(client)],
})

/** What the caller may see on the calendar of a client whom the caller may see. */
export const shownEvents = ({ role, client }: Caller): Selector => ({
  removed: { $ne: true },
  ...(role === 'client' && client && shownTo(client)),
})

const BOOKING = { fields: { bookingPreferences: 1 } } as const
/** In place of the ids of people whom a client does not get to know: how many take part still shows. */
const SOMEBODY = 'somebody'

/**
 * Sessions as a client may read them: who has booked when, who waits, and where the others meet is not for everybody, and
 * who takes part only where the business shows it, and to nobody who may be anybody.
 */
export function shownSession({ _id, userId, isApart, subscriptionData }: Client) {
  const owner: Pick<Professional, 'bookingPreferences'> =
    db.Professionals.findOne(subscriptionData.professionalId, BOOKING) ?? {}
  const areNamed = !isApart && owner.bookingPreferences?.seeSessionAttendees === 'all'
  return <S extends Partial<LiveSession>>(session: S): S => {
    const { date, movedAt, participants, participantsLog, clientsQueue, joinURL } = session
    return {
      ...session,
      tags: undefined,
      participants: areNamed ? participants : participants?.map(id => (id === _id ? id : SOMEBODY)),
      participantsLog: participantsLog
        ?.filter(({ clientId }) => clientId === _id)
        .map(({ clientId, canceled, voucherId, lateVoucherId, wasLate, ...booked }) => ({
          ...{ clientId, canceled, voucherId, lateVoucherId, wasLate },
          isFreeToLeave: (date && !canceled && isPutThereLate(owner, { date, movedAt }, booked)) || undefined,
        })),
      clientsQueue: clientsQueue?.filter(id => id === userId),
      joinURL: participants?.includes(_id) ? joinURL : undefined,
    }
  }
}

/** Events of a calendar as the caller may read them: a session stands there as a copy. */
export function asShown({ role, client }: Caller, events: readonly CalEvent[]): readonly CalEvent[] {
  if (role !== 'client' || !client) return events
  const shown = shownSession(client)
  return events.map(event =>
    event.type === 'liveSession' && event.payload ? { ...event, payload: shown(event.payload) } : event,
  )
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

/** Clients see nothing of what is planned by a plan that they may not see, or have no more. */
export const shownMeals = (client: Client): Selector => ({
  nutritionPlanId: { $in: visiblePlans(client).map(({ _id }) => _id) },
})
