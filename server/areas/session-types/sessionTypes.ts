import type { Automation } from '@/both/contract/automations'
import type { Client } from '@/both/contract/clients'
import type { Program } from '@/both/contract/programs'
import type { SessionVoucher } from '@/both/contract/vouchers'
import type { SessionType, SessionTypeCopy } from '@/both/contract/sessionTypes'
import { languageOf } from '@/both/people'
import { plainText } from '@/both/plainText'
import { programsOf } from '@/both/groupRules'
import { tasksByDay } from '@/both/programWeeks'
import { copyType } from '@/both/sessionTypeRules'
import { isUsable } from '@/both/sessionVouchers'
import type { Table } from '@/both/tables'
import { now, thisMinute } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { applyChange } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { membersOf, ownerOnly } from '../../rights/rights'
import { db } from '../../store/store'

export const methods = defineMethods({
  addSessionType(caller, { name, color }) {
    const owner = ownerOnly(caller)
    const language = languageOf(owner)
    const newName = (name[language] ?? name.default)?.trim() || refuse('noTypeName')
    if (currentTypes(owner._id).some(type => nameIn(type, language) === newName)) refuse('typeExists')
    const _id = db.SessionTypes.insert({
      _id: caller.newId(),
      name: { [language]: newName, default: newName },
      color,
      owner: owner._id,
      team: owner._id,
      createdAt: now(),
      updatedAt: now(),
      removed: false,
    })
    return db.SessionTypes.findOne(_id)!
  },
  updateSessionTypeColor(caller, { _sessionTypeId, _colorId }, start) {
    db.SessionTypes.change(ownType(caller, _sessionTypeId)._id, type => {
      type.color = applyChange(type.color, start, `type-custom_${_colorId}`)
      type.updatedAt = now()
    })
  },
  deleteSessionType(caller, _id) {
    const type = ownType(caller, _id)
    if (currentTypes(type.team!).length === 1) refuse('lastType')
    if (usedTypes(type.team!).has(_id)) refuse('typeInUse')
    db.SessionTypes.change(_id, draft => Object.assign(draft, { removed: true, updatedAt: now() }))
  },
  updateFutureSessionTypes(caller, { _oldSessionType, _newSessionType }) {
    const old = ownType(caller, _oldSessionType._id)
    const categorySession = copyType(ownType(caller, _newSessionType._id))
    const isOld = (item: { readonly categorySession?: { readonly _id: string } }) =>
      item.categorySession?._id === old._id
    for (const session of futureSessions(old.team!).filter(isOld)) {
      db.LiveSessions.change(session._id, draft => Object.assign(draft, { categorySession }))
      for (const event of db.CalEvents.find({ type: 'liveSession', 'payload._id': session._id })) {
        db.CalEvents.change(event._id, draft => (draft.payload!.categorySession = categorySession))
      }
    }
    for (const offer of offersOf(old.team!).filter(isOld))
      db.Appointments.change(offer._id, draft => Object.assign(draft, { categorySession }))
    for (const programs of [db.Programs, waitingPrograms]) {
      for (const program of programs.find({ team: old.team })) {
        if (!sessionsIn(program).some(isOld)) continue
        programs.change(program._id, draft => {
          for (const session of sessionsIn(draft).filter(isOld)) session.categorySession = categorySession
        })
      }
    }
    for (const client of withVouchers(old.team!)) {
      if (!vouchersOf(client).some(voucher => hasType(voucher, old._id))) continue
      db.Clients.change(client._id, draft =>
        vouchersOf(draft).forEach(each => replaceType(each, old._id, categorySession)),
      )
    }
    for (const plan of plansOf(old.team!)) {
      db.SubscriptionPlans.change(plan._id, draft =>
        voucherOffersIn(draft).forEach(offer => replaceType(offer, old._id, categorySession)),
      )
    }
    for (const addon of addonsOf(old.team!)) {
      db.Addons.change(addon._id, draft =>
        voucherOffersIn(draft).forEach(offer => replaceType(offer, old._id, categorySession)),
      )
    }
    for (const renewal of db.VoucherRenewals.find({ team: old.team })) {
      db.VoucherRenewals.change(renewal._id, ({ pack }) => replaceType(pack, old._id, categorySession))
    }
  },
})

export const publications = definePublications({
  getAllSessionTypes: ({ teamId }) => (teamId ? { SessionTypes: currentTypes(teamId) } : {}),
  getAllSessionTypesProfessional(caller, { _str = '', _toSkip, _limit }) {
    const owner = ownerOnly(caller)
    const all = currentTypes(owner._id)
    const wanted = plainText(_str.trim())
    const matching = all.filter(type => plainText(nameIn(type, languageOf(owner))).includes(wanted))
    const used = usedTypes(owner._id)
    return {
      SessionTypes: matching
        .slice(_toSkip, _toSkip + _limit)
        .map(type => ({ ...type, inUse: used.has(type._id) })),
      counts: { sessionTypesAllCount: matching.length, sessionTypesTotal: all.length },
    }
  },
})

const currentTypes = (team: string) =>
  db.SessionTypes.find({ team, removed: { $ne: true } }, { sort: { createdAt: -1 } })

const nameIn = ({ name }: SessionType, language: string) =>
  typeof name === 'string' ? name : name[language] || name.default || ''

const ownType = (caller: Caller, _id: string) =>
  db.SessionTypes.findOne({ _id, team: ownerOnly(caller)._id, removed: { $ne: true } }) ?? refuse('notFound')

const futureSessions = (team: string) =>
  db.LiveSessions.find({
    owner: { $in: membersOf(team) },
    removed: { $ne: true },
    date: { $gt: thisMinute() },
  })

const offersOf = (team: string) =>
  db.Appointments.find({ owner: { $in: membersOf(team) }, removed: { $ne: true } })

const waitingPrograms = db.ItemsToValidate as unknown as Table<Program>
/**
 * Returns the programs of the library, removed programs that a group still uses, and programs that wait for approval.
 */
function programsInUse(team: string) {
  const ofGroups = db.CommunityGroups.find({ owner: team }).flatMap(programsOf)
  const inUse = {
    $or: [{ removed: { $ne: true } }, { _id: { $in: ofGroups.map(({ programId }) => programId) } }],
  }
  return [...db.Programs.find({ team, ...inUse }), ...waitingPrograms.find({ team, type: 'programs' })]
}
/** Returns the live sessions that a program will create. */
const sessionsIn = ({ program }: Program) =>
  tasksByDay(program?.weeks ?? [])
    .flat()
    .flatMap(task => (task.type === 'liveSession' ? task.session : []))

const withVouchers = (team: string) =>
  db.Clients.find({
    'subscriptionData.professionalId': team,
    'subscriptionData.sessionVouchers': { $exists: true },
  })
const vouchersOf = ({ subscriptionData }: Client) => subscriptionData.sessionVouchers ?? []
type WithSessionTypes = Pick<SessionVoucher, 'categorySession'>
const hasType = ({ categorySession = [] }: WithSessionTypes, typeId: string) =>
  categorySession.some(({ _id }) => _id === typeId)

/**
 * Replaces a session type in a voucher. Call it for used-up vouchers, too: if a session is canceled, the voucher can be
 * used again.
 */
function replaceType(voucher: WithSessionTypes, oldId: string, type: SessionTypeCopy) {
  if (!hasType(voucher, oldId)) return
  const others = voucher.categorySession!.filter(({ _id }) => _id !== oldId && _id !== type._id)
  voucher.categorySession = [...others, type]
}

const plansOf = (owner: string) => db.SubscriptionPlans.find({ owner })
/**
 * Returns the plans on sale, and removed plans that clients still have. Clients get vouchers from both kinds of plans.
 */
function plansInUse(owner: string) {
  const payers = db.Clients.find({
    'subscriptionData.professionalId': owner,
    'subscriptionData.status': { $nin: ['canceled', 'incomplete_expired', 'activeGuest'] },
  })
  const plansOfClients = payers.flatMap(({ subscriptionData }) => {
    const { plan, packsOf } = db.CardSubscriptions.findOne(subscriptionData.stripeSubscription ?? '') ?? {}
    return [plan, packsOf]
  })
  return plansOf(owner).filter(({ _id, removed }) => !removed || plansOfClients.includes(_id))
}
const addonsOf = (professionalId: string) => db.Addons.find({ professionalId, removed: { $ne: true } })
/** Returns the vouchers that a product includes. */
const voucherOffersIn = ({ automations = [] }: { readonly automations?: readonly Automation[] }) =>
  automations.filter(automation => automation.type === 'sessionsBonus')

/**
 * Returns the ids of the session types that are in use: by future sessions, by programs that will create sessions, by
 * hours that clients can book, and by vouchers that are valid, will be given, or are on sale.
 */
const usedTypes = (team: string) => {
  const usable = withVouchers(team)
    .flatMap(vouchersOf)
    .filter(voucher => isUsable(voucher, now()))
  const vouchers: WithSessionTypes[] = [
    ...usable,
    ...db.VoucherRenewals.find({ team }).map(({ pack }) => pack),
    ...[...plansInUse(team), ...addonsOf(team)].flatMap(voucherOffersIn),
  ]
  return new Set([
    ...[...futureSessions(team), ...offersOf(team), ...programsInUse(team).flatMap(sessionsIn)].map(
      ({ categorySession }) => categorySession?._id,
    ),
    ...vouchers.flatMap(({ categorySession = [] }) => categorySession.map(({ _id }) => _id)),
  ])
}
