/**
 * Sends a mail to clients when something new is on their calendar, and before their plan is renewed. The team's owner
 * can switch on each of these two mails.
 */
import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import type { CalEventNutrition } from '@/both/contract/nutritionEvents'
import { nextChargeAt } from '@/both/clientSubscription'
import { businessName } from '@/both/people'
import { now } from '../../time/clock'
import { nextNight, onDue, repeatWork, schedule } from '../../work/dueWork'
import { letter, writeTo } from '../../mails/letter'
import { visiblePlans } from '../../rights/shownPlan'
import { db, type ChangeOf } from '../../store/store'
import { dateInText } from '../../texts'
import { dayIn } from '../../time/timeZones'
import { daysAfter } from '../../time/plannedDays'
import { zoneOfPlan } from '../payments'

function mailClient(client: Client, letters: Parameters<typeof writeTo>[1]) {
  if (client.userId && !client.subscriptionData.archived) writeTo(client, letters)
}

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const PLANNED = 'tellOfPlan'

type Planned = Pick<CalEvent, 'clientId' | 'byClient'> &
  Partial<Pick<CalEventNutrition, 'date' | 'nutritionPlanId'>> & { type?: string }
const NO_TASKS = ['liveSession', 'registerActivity', 'programMsg', 'nextProgramStart', 'archiveClient']

/** Whether a new event on a client's calendar is worth a mail: the client can see the event, and has not planned it. */
const isNews = ({ clientId, type = '', nutritionPlanId, byClient }: Planned) => {
  const client = nutritionPlanId && db.Clients.findOne(clientId)
  if (client && !visiblePlans(client).some(({ _id }) => _id === nutritionPlanId)) return false
  return !NO_TASKS.includes(type) && !byClient
}

type EventChange = ChangeOf<'CalEvents' | 'CalEventsNutrition'>

/** Returns the id of the client if the change adds an event in the future to a client's calendar. */
const clientOfNewEvent = ({ before, after }: EventChange) => {
  if (before || !after) return undefined
  const planned: Planned = after
  return planned.date && planned.date > now() && isNews(planned) ? planned.clientId : undefined
}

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

/** Whether a client still has any event that was planned after `since`. All new events may have been removed again. */
const hasEventsSince = (clientId: string, since: Date) => {
  const isOlder = { createdAt: { $lt: since } }
  const planned = { clientId, date: { $gt: since }, removed: { $ne: true }, $nor: [isOlder] }
  return [...db.CalEvents.find(planned), ...db.CalEventsNutrition.find(planned)].some(isNews)
}

onDue<string>(PLANNED, (clientId, at) => {
  const client = db.Clients.findOne(clientId)
  const owner = ownerOf(client)
  if (!client || !owner?.preferences?.notifyCalEvent) return
  // This work runs at `at`, an hour after it was scheduled. The first new event is slightly older than the scheduled
  // work, hence the additional minute.
  if (!hasEventsSince(clientId, new Date(+at - HOUR - MINUTE))) return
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
