/**
 * Decides what clients see of their calendar, their sessions and their nutrition plans. Publications use these
 * selectors and functions for everything that they send to clients.
 */
import { couldNotCancelInTime } from '@/both/bookingLimits'
import type { CalEvent, CalEventType } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import type { LiveSession } from '@/both/contract/liveSessions'
import { eventTypesFor } from '@/both/eventKinds'
import type { Selector } from '@/both/selector/types'
import type { Caller } from './caller'
import { OF_CLIENTS } from './readable'
import { daysAfter } from '../time/plannedDays'
import { db } from '../store/store'
import { atLocal, dayIn, zoneOf } from '../time/timeZones'

const SETTINGS = {
  fields: { 'preferences.programVisibleDays': 1, 'preferences.archiveCalEvent': 1 },
} as const
/** In days. The owner of the team can choose to hide uncompleted events from clients after this time. */
const ARCHIVED_AFTER = 30

/** Selects workouts that are not completed. Archived clients do not see them. */
const TO_TRAIN: Selector = { type: { $in: eventTypesFor('training') }, completed: { $ne: true } }
const closedFor = ({ subscriptionData }: Client) => (subscriptionData.archived ? [TO_TRAIN] : [])

/**
 * Selects the planned events that a client sees. The owner's settings can hide days that are too far ahead, and
 * uncompleted events that are older than 30 days. Sessions, completed events and the client's own activities are always
 * visible.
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

export const TEAM_EVENT_TYPES: CalEventType[] = [
  'nextProgramStart',
  'archiveClient',
  'programMsg',
  'programForm',
]
/**
 * Selects planned work of the team that clients must not see yet, such as messages and forms that will be sent later.
 */
const NOT_YET: Selector = { type: { $in: TEAM_EVENT_TYPES }, completed: false }
const shownTo = (client: Client): Selector => ({
  ...shownDays(client),
  $nor: [NOT_YET, ...closedFor(client)],
})

/**
 * Selects the events of a client's calendar that the caller may see. First check whether the caller may see the client.
 */
export const shownEvents = ({ role, client }: Caller): Selector => ({
  removed: { $ne: true },
  ...(role === 'client' && client && shownTo(client)),
})

const BOOKING = { fields: { bookingPreferences: 1 } } as const
/**
 * Replaces the ids of other participants whom a client may not know. The client still sees the number of participants.
 */
const SOMEBODY = 'somebody'

/**
 * Returns a function that removes from a session what this client may not read: when others have booked, who else is on
 * the waiting list, and the link to the meeting if the client has no place. Other participants are only named if the
 * owner has allowed it, and never to new clients whom the team does not know yet (`isApart`).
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
          clientId,
          canceled,
          voucherId,
          lateVoucherId,
          wasLate,
          isFreeToLeave:
            (date && !canceled && couldNotCancelInTime(owner, { date, movedAt }, booked)) || undefined,
        })),
      clientsQueue: clientsQueue?.filter(id => id === userId),
      joinURL: participants?.includes(_id) ? joinURL : undefined,
    }
  }
}

/**
 * Returns the events as the caller may read them. An event for a session contains a copy of the session, from which
 * `shownSession` removes hidden fields.
 */
export function asShown({ role, client }: Caller, events: readonly CalEvent[]): readonly CalEvent[] {
  if (role !== 'client' || !client) return events
  const shown = shownSession(client)
  return events.map(event =>
    event.type === 'liveSession' && event.payload ? { ...event, payload: shown(event.payload) } : event,
  )
}

/** The nutrition plans that the trainer has made visible to the client. */
export const openPlans = ({ nutrition }: Client) =>
  (nutrition?.plan ?? []).filter(({ userVisibility }) => userVisibility !== false)
/** The nutrition plans that the client sees now. Archived clients see none. */
export const visiblePlans = (client: Client) => (client.subscriptionData.archived ? [] : openPlans(client))

/** Returns the signed-in client's own document, without the nutrition plans that are still hidden. */
export const ownDocument = (userId: string) =>
  db.Clients.find({ userId }, OF_CLIENTS.owned).map(client => {
    const plan = visiblePlans(client)
    if (plan.length === (client.nutrition?.plan ?? []).length) return client
    return { ...client, nutrition: { ...client.nutrition, plan } }
  })

/** Selects the planned meals that the client sees. Meals of hidden or deleted plans are left out. */
export const shownMeals = (client: Client): Selector => ({
  nutritionPlanId: { $in: visiblePlans(client).map(({ _id }) => _id) },
})
