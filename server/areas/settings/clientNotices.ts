/**
 * Sends a mail to clients when something new is on their calendar, and before their plan is renewed. The team's owner
 * can switch on each of these two mails.
 */
import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { nextChargeAt } from '@/both/clientSubscription'
import { businessName } from '@/both/people'
import { now } from '../../time/clock'
import { nextNight, onDue, repeatWork, schedule } from '../../work/dueWork'
import { letter, writeTo } from '../../mails/letter'
import { shownMeals, shownPlan, TEAM_EVENT_TYPES } from '../../rights/shownPlan'
import { db, type ChangeOf } from '../../store/store'
import { dateInText } from '../../texts'
import { atLocal, dayIn, zoneOf } from '../../time/timeZones'
import { daysAfter, fromDay } from '../../time/plannedDays'
import { zoneOfPlan } from '../payments'

function mailClient(client: Client, letters: Parameters<typeof writeTo>[1]) {
  if (client.userId && !client.subscriptionData.archived) writeTo(client, letters)
}

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const PLANNED = 'tellOfPlan'

type Planned = Pick<CalEvent, 'clientId' | 'byClient'> & { type?: string }
/** Types of events that cause no mail here. Clients get other mails about live sessions. */
const NO_TASKS: readonly string[] = [...TEAM_EVENT_TYPES, 'liveSession', 'registerActivity']

const isPlannedByTeam = ({ type = '', byClient }: Planned) => !NO_TASKS.includes(type) && !byClient

type EventChange = ChangeOf<'CalEvents' | 'CalEventsNutrition'>

/** Returns the id of the client if the change adds a task of the team to a client's calendar. */
const clientOfNewEvent = ({ before, after }: EventChange) =>
  !before && after && isPlannedByTeam(after) ? after.clientId : undefined

/**
 * Schedules the mail about new events for an hour later, so that a program with a hundred days causes only one mail.
 */
export function scheduleNoticeOfEvents(changes: readonly EventChange[]) {
  const clients = new Set(changes.flatMap(change => clientOfNewEvent(change) ?? []))
  const clientIds = [...clients].filter(
    clientId =>
      ownerOf(db.Clients.findOne(clientId))?.preferences?.notifyCalEvent &&
      !db.DueWork.findOne(`${PLANNED} ${clientId}`),
  )
  const at = new Date(now().getTime() + HOUR)
  for (const clientId of clientIds) schedule({ kind: PLANNED, key: clientId, at, payload: clientId })
}

const ownerOf = (client: Client | undefined) =>
  client && db.Professionals.findOne(client.subscriptionData.professionalId)

/**
 * Whether the client sees an open task for today or later that the team has added after `since`. All new tasks may have
 * been removed or completed, or may be hidden until a later day.
 */
function seesTasksSince(client: Client, since: Date) {
  const zone = zoneOf(client.userId)
  const today = dayIn(zone)
  const shown = {
    clientId: client._id,
    removed: { $ne: true },
    completed: { $ne: true },
    ...shownPlan(client),
    ...fromDay({ today, midnight: atLocal(today, 0, zone) }),
  }
  const meals = db.CalEventsNutrition.find({ ...shown, ...shownMeals(client) })
  return [...db.CalEvents.find(shown), ...meals].some(
    event => isPlannedByTeam(event) && !(event.createdAt && event.createdAt < since),
  )
}

onDue<string>(PLANNED, (clientId, at) => {
  const client = db.Clients.findOne(clientId)
  const owner = ownerOf(client)
  if (!client || !owner?.preferences?.notifyCalEvent) return
  // This work runs at `at`, an hour after it was scheduled. The first new event is slightly older than the scheduled
  // work, hence the additional minute.
  if (!seesTasksSince(client, new Date(+at - HOUR - MINUTE))) return
  mailClient(client, letter('notices.planned', { business: businessName(owner) }, '/inicio'))
})

const DAYS_BEFORE = 3

/** Returns all nights from `first` until now. There are several nights if the server was stopped for some days. */
function nightsSince(first: Date) {
  const nights: Date[] = []
  for (let night = first; night <= now(); night = nextNight(night)) nights.push(night)
  return nights
}

repeatWork('tellRenewals', nextNight, since => {
  const nights = nightsSince(since)
  for (const owner of db.Professionals.find({ 'preferences.notifyRenewal': true })) {
    for (const client of db.Clients.find({ 'subscriptionData.professionalId': owner._id })) {
      const { plan_name: plan = '' } = client.subscriptionData
      const end = nextChargeAt(client.subscriptionData, now())
      if (!end || end <= now()) continue
      const zone = zoneOfPlan(client)
      const day = dayIn(zone, end)
      if (nights.some(night => daysAfter(dayIn(zone, night), DAYS_BEFORE) === day))
        mailRenewal(client, owner, plan, day)
    }
  }
})

function mailRenewal(client: Client, owner: Professional, plan: string, day: string) {
  const values = {
    plan,
    business: businessName(owner),
    end: dateInText(day),
  }
  mailClient(client, letter('notices.renewal', values, '/mi-suscripcion'))
}
