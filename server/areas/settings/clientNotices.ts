/**
 * Marks the menu entry of the calendar when the team has planned something new for a client. Sends a mail to clients
 * about new tasks, and before their plan is renewed. The team's owner can switch on each of these two mails.
 */
import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { nextChargeAt } from '@/both/clientSubscription'
import { groupBy } from '@/both/groupBy'
import { businessName } from '@/both/people'
import type { Selector } from '@/both/selector/types'
import { now } from '../../time/clock'
import { findDueTime, nextNight, onDue, repeatWork, schedule } from '../../work/dueWork'
import { letter, writeTo } from '../../mails/letter'
import { shownMeals, shownPlan, TEAM_EVENT_TYPES } from '../../rights/shownPlan'
import { db, type ChangeOf } from '../../store/store'
import { dateInText } from '../../texts'
import { atLocal, dayIn, zoneOf } from '../../time/timeZones'
import { daysAfter, fromDay } from '../../time/plannedDays'
import { zoneOfPlan } from '../payments'

const getsNotices = ({ userId, subscriptionData }: Client) => !!userId && !subscriptionData.archived

function mailClient(client: Client, letters: Parameters<typeof writeTo>[1]) {
  if (getsNotices(client)) writeTo(client, letters)
}

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const PLANNED = 'tellOfPlan'

type Planned = Pick<CalEvent, 'clientId' | 'byClient'> & { type?: string }
/** Types of events that cause no notice here. Clients get other mails about live sessions. */
const NO_TASKS: readonly string[] = [...TEAM_EVENT_TYPES, 'liveSession', 'registerActivity']

const isPlannedByTeam = ({ type = '', byClient }: Planned) => !NO_TASKS.includes(type) && !byClient

/** Tells clients about new tasks of the team on their calendars: by a mark in the menu, and by a mail. */
export function announceNewTasks(changes: readonly ChangeOf<'CalEvents' | 'CalEventsNutrition'>[]) {
  const tasks = changes.flatMap(({ before, after }) =>
    !before && after && isPlannedByTeam(after) ? after : [],
  )
  for (const ofClient of groupBy(tasks, ({ clientId }) => clientId)) {
    const client = db.Clients.findOne(ofClient[0].clientId)
    if (!client) continue
    markCalendar(client, ofClient)
    scheduleMail(client)
  }
}

function markCalendar(client: Client, newTasks: readonly { _id: string }[]) {
  if (client.notifications?.task || !getsNotices(client)) return
  if (!seesTask(client, { _id: { $in: newTasks.map(({ _id }) => _id) } })) return
  db.Clients.change(client._id, draft => (draft.notifications = { ...draft.notifications, task: true }))
}

/** Schedules the mail for an hour later, so that a program with a hundred days causes only one mail. */
function scheduleMail(client: Client) {
  const { _id } = client
  if (!ownerOf(client)?.preferences?.notifyCalEvent || findDueTime(PLANNED, _id)) return
  schedule({ kind: PLANNED, key: _id, at: new Date(now().getTime() + HOUR), payload: _id })
}

const ownerOf = (client: Client | undefined) =>
  client && db.Professionals.findOne(client.subscriptionData.professionalId)

/**
 * Whether the client sees one of the `wanted` tasks, and the task is still open. The team has to have planned it for
 * today or later. Tasks may be hidden until a later day.
 */
function seesTask(client: Client, wanted: Selector) {
  const zone = zoneOf(client.userId)
  const today = dayIn(zone)
  const shown = {
    ...wanted,
    clientId: client._id,
    removed: { $ne: true },
    completed: { $ne: true },
    ...shownPlan(client),
    ...fromDay({ today, midnight: atLocal(today, 0, zone) }),
  }
  const meals = db.CalEventsNutrition.find({ ...shown, ...shownMeals(client) })
  return [...db.CalEvents.find(shown), ...meals].some(isPlannedByTeam)
}

onDue<string>(PLANNED, (clientId, at) => {
  const client = db.Clients.findOne(clientId)
  const owner = ownerOf(client)
  if (!client || !owner?.preferences?.notifyCalEvent) return
  // This work runs at `at`, an hour after it was scheduled. The first new task is slightly older than the scheduled
  // work, hence the additional minute. All new tasks may have been removed or completed since.
  const since = new Date(+at - HOUR - MINUTE)
  if (!seesTask(client, { createdAt: { $not: { $lt: since } } })) return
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
    isTrial: client.subscriptionData.status === 'trialing',
  }
  mailClient(client, letter('notices.renewal', values, '/mi-suscripcion'))
}
