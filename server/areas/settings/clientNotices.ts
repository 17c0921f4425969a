import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import type { CalEventNutrition } from '@/both/contract/nutritionEvents'
import { runsOn } from '@/both/clientSubscription'
import { datesIn } from '@/both/dateForms'
import { businessName } from '@/both/people'
import { now } from '../../time/clock'
import { nextNight, onDue, onEvery, schedule } from '../../work/dueWork'
import { letter, writeTo } from '../../mails/letter'
import { visiblePlans } from '../../connection/shownPlan'
import { beforeCommit, db, type Change } from '../../store/store'
import { inEach } from '../../texts'
import { dayIn } from '../../time/timeZones'
import { daysAfter } from '../../time/plannedDays'
import { zoneOfPlan } from '../payments'

/** Writes to nobody who has left, or was never let in. */
function write(client: Client, letters: Parameters<typeof writeTo>[1]) {
  if (client.userId && !client.subscriptionData.archived) writeTo(client, letters)
}

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const PLANNED = 'tellOfPlan'

type Planned = Pick<CalEvent, 'clientId' | 'byClient'> &
  Partial<Pick<CalEventNutrition, 'date' | 'nutritionPlanId'>> & { type?: string }
const NO_TASKS = ['liveSession', 'registerActivity', 'programMsg', 'nextProgramStart', 'archiveClient']

/** Whether others have put it on the client's calendar, who sees it there. */
const isNews = ({ clientId, type = '', nutritionPlanId, byClient }: Planned) => {
  const client = nutritionPlanId && db.Clients.findOne(clientId)
  if (client && !visiblePlans(client).some(({ _id }) => _id === nutritionPlanId)) return false
  return !NO_TASKS.includes(type) && !byClient
}

/** For whom something was planned, for a day that is still to come. */
const plannedFor = ({ collection, before, after }: Change) => {
  if (before || !after || (collection !== 'CalEvents' && collection !== 'CalEventsNutrition'))
    return undefined
  const planned = after as unknown as Planned
  return planned.date && planned.date > now() && isNews(planned) ? planned.clientId : undefined
}

// Whoever plans a program of a hundred days causes one letter, once the planning is done.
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

/** Whether any of it is still there: what was taken back at once is no news. */
const stillStands = (clientId: string, since: Date) => {
  const isOlder = { createdAt: { $lt: since } }
  const planned = { clientId, date: { $gt: since }, removed: { $ne: true }, $nor: [isOlder] }
  return [...db.CalEvents.find(planned), ...db.CalEventsNutrition.find(planned)].some(isNews)
}

onDue<string>(PLANNED, (clientId, at) => {
  const client = db.Clients.findOne(clientId)
  const owner = ownerOf(client)
  if (!client || !owner?.preferences?.notifyCalEvent) return
  // What was planned is a moment older than the note of it.
  if (!stillStands(clientId, new Date(+at - HOUR - MINUTE))) return
  write(client, letter('notices.planned', { business: businessName(owner) }, '/inicio'))
})

const DAYS_BEFORE = 3

/** With those that the server has missed while it was stopped. */
function nightsSince(first: Date) {
  const nights: Date[] = []
  for (let night = first; night <= now(); night = nextNight(night)) nights.push(night)
  return nights
}

onEvery('tellRenewals', nextNight, since => {
  const nights = nightsSince(since)
  for (const owner of db.Professionals.find({ 'preferences.notifyRenewal': true })) {
    for (const client of db.Clients.find({ 'subscriptionData.professionalId': owner._id })) {
      const { current_period_end: end, plan_name: plan = '', archivedAt } = client.subscriptionData
      if (!end || end <= now() || !runsOn(client.subscriptionData)) continue
      // With the planned archiving of a client ends what the client pays.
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
