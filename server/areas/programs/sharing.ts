import type { CalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import { fullName } from '@/both/people'
import { kindOf, type GivenKind } from '@/both/itemKinds'
import { copy } from '@/both/frozen'
import { cutterOf } from '@/both/query'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { OF_CLIENTS } from '../../connection/readable'
import { refuse } from '../../connection/refuse'
import { permitted, professionalSide, teamOf, visibleClients } from '../../connection/rights'
import { forMany } from '../../work/forMany'
import { forDay, fromDay, hereOf, type Here, type Planned } from '../../time/plannedDays'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { planMeals } from '../calendar'
import { sendForm } from '../forms'
import { meantClients } from '../sharing'
import { giveDocument, takeDocument } from '../documents'
import { inLibrary, namedLike } from '../library'
import { givePlan, hasPlan, takePlan } from '../nutrition'
import { recalculateComplianceClient } from '../progress'
import { giveProgram, hasAlready, isRunning, refuseSecond, takeOff, takeProgram } from './assignments'
import { firstDay } from './firstDay'
import { permitGiving, permitTaking } from './permits'
import { offeredProgram } from './programs'

interface Gift {
  client: Client
  by: string
  /** The day, as 2027-01-31. */
  day: string
  /** When a nutrition plan is followed, if that is known already. */
  repeatDates?: { readonly days: readonly string[]; readonly daysRepeat?: string }
  /** One for each call: whoever has the gift already does not get it again when the work begins anew. */
  giftId: string
}

interface Shared {
  /** Gives what has to be done for each client, or nothing when the item is no longer there. */
  give?: (team: string, itemId: string) => ((gift: Gift) => void) | undefined
  /** Whether the client has the same already from somewhere else: then nothing is given. */
  has?: (gift: Gift, itemId: string) => boolean
  /** Who has the item from a day on. */
  holders?: (clients: readonly Client[], itemId: string, from: Here) => readonly Client[]
  take?: (client: Client, itemId: string, from: Here) => void
}

const openWorkouts = (workoutId: string, from: Here, more = {}) => ({
  ...{ 'workout._id': workoutId, type: 'workout', ...fromDay(from) },
  ...{ completed: false, removed: { $ne: true }, ...more },
})

const SHARED: { readonly [K in GivenKind]?: Shared } = {
  workout: {
    give(team, _id) {
      const workout = db.Workouts.findOne({ _id, ...inLibrary(team, true) })
      return workout && (gift => putWorkout(gift, { title: workout.name, workout: copy(workout) }))
    },
    has({ client: { _id: clientId, userId }, day, giftId }, workoutId) {
      const same = { clientId, 'workout._id': workoutId, type: 'workout', removed: { $ne: true } } as const
      return db.CalEvents.find(same, { fields: { day: 1, date: 1 } }).some(
        event => event._id !== giftId + clientId && (event.day ?? dayIn(zoneOf(userId), event.date)) === day,
      )
    },
    holders(clients, workoutId, from) {
      const events = db.CalEvents.find(openWorkouts(workoutId, from), { fields: { clientId: 1 } })
      const holders = new Set(events.map(({ clientId }) => clientId))
      return clients.filter(({ _id }) => holders.has(_id))
    },
    take({ _id: clientId }, workoutId, from) {
      for (const event of db.CalEvents.find(openWorkouts(workoutId, from, { clientId }))) takeOff(event)
      recalculateComplianceClient(clientId)
    },
  },
  program: {
    give(team, _id) {
      const program = db.Programs.findOne({ _id, ...inLibrary(team, true) })
      return (
        program &&
        (({ client, by, day, giftId }) =>
          giveProgram({ program, clientId: client._id, by, start: day, assignmentId: giftId }))
      )
    },
    has: ({ client, day: start, giftId: assignmentId }, programId) =>
      hasAlready(client, { programId, start, assignmentId }),
    holders: (clients, programId, { today }) =>
      clients.filter(({ programs }) => programs?.some(isRunning(programId, today))),
    take({ _id, programs = [] }, programId, from) {
      for (const entry of programs.filter(isRunning(programId, from.today))) takeProgram(_id, entry, from)
    },
  },
  nutritionPlan: {
    give(team, _id) {
      const plan = db.NutritionPlans.findOne({ _id, ...inLibrary(team, true) })
      return plan && (gift => putPlan(gift, plan as { _id: string; name: string }))
    },
    holders: (clients, planId) => clients.filter(client => hasPlan(client, planId)),
    take: takePlan,
  },
  document: {
    give(team, _id) {
      const document = db.FilesForClients.findOne({ _id, ...inLibrary(team) })
      return document && (({ client }) => giveDocument(client._id, _id))
    },
    holders: (clients, documentId) => clients.filter(({ documents }) => documents?.includes(documentId)),
    take: ({ _id }, documentId) => takeDocument(_id, documentId),
  },
  form: {
    give(team, _id) {
      const form = db.Forms.findOne({ _id, ...inLibrary(team, true) })
      return (
        form &&
        (({ client, giftId }) => {
          const isThere = client.personalData.forms?.some(({ id }) => id === giftId)
          if (!isThere) sendForm(client._id, form, giftId)
        })
      )
    },
    /** Who has not answered the last month's gets this month's all the same. */
    has: ({ client, giftId }, formId) =>
      !!client.personalData.forms?.some(
        form =>
          form.formId === formId &&
          form.id !== giftId &&
          !form.formCompleted &&
          now().getTime() - Number(form.formCompletedDate ?? 0) < DAY,
      ),
  },
}

/** The places where a day has to be the same. */
const zonesOf = (client: Client, by: string): [string, string] => [
  zoneOf(client.userId),
  zoneOf(db.Professionals.findOne(by)?.userId),
]

/** Gives a client a copy, and puts it on its days. */
function putPlan({ client, by, giftId, repeatDates }: Gift, plan: { _id: string; name: string }) {
  const nutritionPlanId = givePlan(client._id, plan, giftId)
  if (repeatDates) planMeals({ client, nutritionPlanId, by, giftId, ...repeatDates })
}

function putWorkout({ client, by, day, giftId }: Gift, content: Pick<CalEvent, 'title' | 'workout'>) {
  const _id = `${giftId}${client._id}`
  if (db.CalEvents.findOne(_id)) return
  db.CalEvents.insert({
    ...{ _id, clientId: client._id, professionalId: by, type: 'workout', ...content },
    ...{ ...forDay(day, zonesOf(client, by)), completed: false, removed: false },
    ...{ createdAt: now(), updatedAt: now() },
  })
  recalculateComplianceClient(client._id)
}

const DAY = 24 * 3_600_000

interface Giving extends Omit<Gift, 'client'> {
  kind: GivenKind
  itemId: string
  team: string
}
const giving = forMany<Giving, string>('giveToMany', ({ kind, itemId, team, ...shared }) => {
  const { give, has } = SHARED[kind] ?? {}
  const giveTo = give?.(team, itemId)
  return (
    giveTo &&
    (clientId => {
      const client = db.Clients.findOne(clientId)
      const gift = client && { client, ...shared }
      if (gift && !has?.(gift, itemId)) giveTo(gift)
    })
  )
})

const taking = forMany<{ kind: GivenKind; itemId: string; from: Here }, string>(
  'takeFromMany',
  ({ kind, itemId, from }) =>
    clientId => {
      const client = db.Clients.findOne(clientId)
      if (client) SHARED[kind]?.take?.(client, itemId, from)
    },
)

/** Whoever is not looked after by anybody gets nothing yet. */
const isEligible = ({ subscriptionData }: Client) => !!subscriptionData.collaboratorId?.length

const idsOf = (clients: readonly Client[]) => clients.map(({ _id }) => _id)

export const methods = defineMethods({
  async assignMassiveEvents(
    caller,
    { typeEvent, event, dateObject = now(), offset = 0, repeatDates, ...choice },
  ) {
    const kind = kindOf(typeEvent)
    if (kind === 'form') permitted(caller, 'addForms')
    if (kind === 'program') permitGiving(caller, offeredProgram(caller, event._id))
    const [team, itemId] = [teamOf(caller), event._id]
    if (!kind || !SHARED[kind]?.give?.(team, itemId))
      return refuse('notFound', 'Esto ya no está en la biblioteca.')
    const shared = {
      by: professionalSide(caller)._id,
      giftId: caller.callId,
      day: firstDay(dateObject, offset),
      repeatDates,
    }
    const { selectedClients, allClientsCheck, filterTags: tags, assignAndOr: andOr } = choice
    const byName = allClientsCheck ? { allBut: selectedClients } : { clients: selectedClients }
    const clients = meantClients(caller, tags.length ? { tags, andOr } : byName).filter(isEligible)
    const has = (client: Client) => SHARED[kind]?.has?.({ client, ...shared }, itemId)
    if (clients.length && clients.every(has)) {
      if (kind === 'program') refuseSecond()
      refuse('allHaveIt', 'Todas las personas elegidas lo tienen ya.')
    }
    await giving.start(caller.callId, { kind, itemId, team, ...shared }, idsOf(clients))
    return () => undefined
  },
  getCalEventsClients: (caller, held) => [
    ...new Set(holdersOf(caller, held).flatMap(({ tags = [] }) => tags)),
  ],
  async removeClientCalEvents(
    caller,
    { libraryEventId, date, day, type, clientsId, inverseSearch, selectedTags },
  ) {
    const named = new Set(clientsId)
    const holders = holdersOf(caller, { unassignId: libraryEventId, type, date, day })
    const losing = selectedTags.length
      ? holders.filter(taggedWith(caller, selectedTags))
      : holders.filter(({ _id }) => named.has(_id) !== !!inverseSearch)
    const from = hereOf(caller, { day, date })
    const ids = idsOf(losing)
    if (type === 'program') permitTaking(caller, libraryEventId, ids, date)
    if (ids.length) await taking.start(caller.callId, { kind: type, itemId: libraryEventId, from }, ids)
    return () => undefined
  },
})

interface Held extends Planned {
  unassignId: string
  type: GivenKind
  _search?: string
}

function holdersOf(caller: Caller, { unassignId, type, _search = '', ...from }: Held) {
  const isFound = namedLike(_search)
  const clients = db.Clients.find(visibleClients(caller)).filter(client => isFound(fullName(client)))
  return SHARED[type]?.holders?.(clients, unassignId, hereOf(caller, from)) ?? []
}

function taggedWith(caller: Caller, tags: readonly string[]) {
  const known = db.Tags.find({ _id: { $in: [...tags] }, professionalId: teamOf(caller) })
  const names = new Set([...tags, ...known.map(({ name }) => name)])
  return ({ tags: held = [] }: Client) => held.some(tag => names.has(tag))
}

export const publications = definePublications({
  clientsMassiveUnasign(caller, { limit, selectedTags, _selectedIds, ...held }) {
    const spared = new Set(_selectedIds)
    const holders = holdersOf(caller, held).filter(({ _id }) => !spared.has(_id))
    const found = selectedTags.length ? holders.filter(taggedWith(caller, selectedTags)) : holders
    const byName = [...found].sort((one, other) => fullName(one).localeCompare(fullName(other), 'es'))
    const { cutDown } = cutterOf(OF_CLIENTS.inMenus(caller).fields)
    return {
      Clients: byName.slice(0, limit).map(client => cutDown(client) as Client),
      counts: { clientsAllCount: found.length },
    }
  },
})
