/**
 * Mails clients when something new is on their calendar, and before their plan is renewed. The owner can switch on
 * both.
 */
import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import type { CalEventNutrition } from '@/both/contract/nutritionEvents'
import { willRenew } from '@/both/clientSubscription'
import { datesIn } from '@/both/dateForms'
import { businessName } from '@/both/people'
import { now } from '../../time/clock'
import { nextNight, onDue, repeatWork, schedule } from '../../work/dueWork'
import { letter, writeTo } from '../../mails/letter'
import { visiblePlans } from '../../connection/shownPlan'
import { beforeCommit, db, type Change } from '../../store/store'
import { inEach } from '../../texts'
import { dayIn } from '../../time/timeZones'
import { daysAfter } from '../../time/plannedDays'
import { zoneOfPlan } from '../payments'

/** Sends nothing to clients who are archived or have no account. */
function write(client: Client, letters: Parameters<typeof writeTo>[1]) {
  if (client.userId && !client.subscriptionData.archived) writeTo(client, letters)
}

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const PLANNED = 'tellOfPlan'

type Planned = Pick<CalEvent, 'clientId' | 'byClient'> &
  Partial<Pick<CalEventNutrition, 'date' | 'nutritionPlanId'>> & { type?: string }
const NO_TASKS = ['liveSession', 'registerActivity', 'programMsg', 'nextProgramStart', 'archiveClient']

/** Whether the client can see the event, and somebody else has planned it. */
const isNews = ({ clientId, type = '', nutritionPlanId, byClient }: Planned) => {
  const client = nutritionPlanId && db.Clients.findOne(clientId)
  if (client && !visiblePlans(client).some(({ _id }) => _id === nutritionPlanId)) return false
  return !NO_TASKS.includes(type) && !byClient
}

/** Returns the id of a client for whom something was planned for the future. */
const plannedFor = ({ collection, before, after }: Change) => {
  if (before || !after || (collection !== 'CalEvents' && collection !== 'CalEventsNutrition'))
    return undefined
  const planned = after as unknown as Planned
  return planned.date && planned.date > now() && isNews(planned) ? planned.clientId : undefined
}

// The mail is sent an hour later, so that a program with a hundred days causes only one.
beforeCommit(changes => {
  const clients = new Set(changes.flatMap(change => plannedFor(change) ?? []))
  const told = [...clients].filter(
    clientId =>
      ownerOf(db.Clients.findOne(clientId))?.preferences?.notifyCalEvent &&
      !db.DueWork.findOne(`${PLANNED} ${clientId}`),
  )
  const at = new Date(now().getTime() + HOUR)
  for (const clientId of told) schedule({ kind: PLANNED, key: clientId, at, payload: clientId })
})

const ownerOf = (client: Client | undefined) =>
  client && db.Professionals.findOne(client.subscriptionData.professionalId)

/** Whether any of the planned events still exists. What was removed within the hour is not mentioned. */
const stillStands = (clientId: string, since: Date) => {
  const isOlder = { createdAt: { $lt: since } }
  const planned = { clientId, date: { $gt: since }, removed: { $ne: true }, $nor: [isOlder] }
  return [...db.CalEvents.find(planned), ...db.CalEventsNutrition.find(planned)].some(isNews)
}

onDue<string>(PLANNED, (clientId, at) => {
  const client = db.Clients.findOne(clientId)
  const owner = ownerOf(client)
  if (!client || !owner?.preferences?.notifyCalEvent) return
  // The events were created slightly before the due work was stored.
  if (!stillStands(clientId, new Date(+at - HOUR - MINUTE))) return
  write(client, letter('notices.planned', { business: businessName(owner) }, '/inicio'))
})

const DAYS_BEFORE = 3

/** Returns the nights since the last run, including those that the server has missed while it was stopped. */
function nightsSince(first: Date) {
  const nights: Date[] = []
  for (let night = first; night <= now(); night = nextNight(night)) nights.push(night)
  return nights
}

repeatWork('tellRenewals', nextNight, since => {
  const nights = nightsSince(since)
  for (const owner of db.Professionals.find({ 'preferences.notifyRenewal': true })) {
    for (const client of db.Clients.find({ 'subscriptionData.professionalId': owner._id })) {
      const { current_period_end: end, plan_name: plan = '', archivedAt } = client.subscriptionData
      if (!end || end <= now() || !willRenew(client.subscriptionData)) continue
      // The plan is not renewed if the client is archived before.
      if (archivedAt && archivedAt > now() && archivedAt <= end) continue
      const zone = zoneOfPlan(client)
      const day = dayIn(zone, end)
      if (nights.some(night => daysAfter(dayIn(zone, night), DAYS_BEFORE) === day))
        tellRenewal(client, owner, plan, day)
    }
  }
})

function tellRenewal(client: Client, owner: Professional, plan: string, day: string) {
  const values = {
    ...{ plan, business: businessName(owner) },
    end: inEach(language => datesIn(language).shortDay(day)),
  }
  write(client, letter('notices.renewal', values, '/mi-suscripcion'))
}
