import { FILE_COLLECTIONS } from '@/both/collectionNames'
import type { Metric } from '@/both/contract/evolution'
import { BODY_WEIGHT } from '@/both/storedWords'
import { hasPassword } from '../areas/accounts'
import { archiveAfter } from '../areas/clients'
import { forgetReactions, personOf } from '../areas/groups'
import { arrivalOf, taxesOf } from '../areas/payments'
import { restore } from '../areas/tasks'
import { leaveGroups } from '../areas/team'
import { writeCourses } from '../demo/academy'
import { writeExercises } from '../demo/exercises'
import { writeFoods } from '../demo/foods'
import { chargeOldSubscriptions } from '../demo/subscriptions'
import { awaitName, isLeft } from '../http/naming'
import { isUnknown } from '../mails/reader'
import type { CardInvoice, DueWork } from '../store/serverTables'
import { db, transaction } from '../store/store'
import { cancel } from '../work/dueWork'
import { tellAdaptedPlans } from './adaptedPlans'
import { rightFarDates } from './farDates'
import { nameFoodsOfPlans } from './foodNames'
import { nameGroupAssignments, nameVoiceNotes } from './groupContent'
import { keepDays, nameDaysOfPurchases } from './keptDays'
import { completeFields, nameOwners, nameVisitors } from './missingOwners'
import {
  chargeClosedSessions,
  completePacks,
  noteLastPacks,
  renewLeftOverPacks,
  tellPacksOfPlans,
} from './packs'
import { nameAssignments, planWhatIsAhead } from './plansAhead'
import { movePlansOfTasks } from './plansInTasks'
import { cutSessionCopies } from './sessionCopies'
import { settleUnpaidEnds } from './unpaidEnds'
import './handingOver'
import './waitingNews'

/** Businesses that took cards before their accounts were kept would find none. */
function openCardAccounts() {
  for (const { createdAt, personalData, paymentsData } of db.Professionals.find()) {
    const _id = paymentsData?.stripe_user_id
    if (!_id || db.CardAccounts.findOne(_id)) continue
    db.CardAccounts.insert({ _id, email: personalData?.email ?? '', createdAt: createdAt ?? new Date() })
  }
}

/** The first programs were names without weeks, and could not be given to anybody. */
function layOutPrograms() {
  for (const { _id, program } of db.Programs.find()) {
    if (!Array.isArray(program)) continue
    db.Programs.change(_id, draft => {
      Object.assign(draft, { description: '', weeksCounter: 0, program: { weeks: [] } })
    })
  }
}

/** Plans were told apart by their names, and their packs renewed whether or not they were paid. */
function nameHeldPlans() {
  for (const { _id, subscriptionData } of db.Clients.find({ 'subscriptionData.plan_id': null })) {
    const { professionalId: owner, stripeSubscription, status, plan_name: name } = subscriptionData
    const held = db.CardSubscriptions.findOne(stripeSubscription ?? '')
    const plan = db.SubscriptionPlans.findOne(held ? held.plan : { owner, name: name ?? '' })
    if (!plan) continue
    const hasBegun = status !== 'incomplete' && status !== 'incomplete_expired'
    db.Clients.change(_id, draft => {
      draft.subscriptionData.plan_id = plan._id
      if (plan.trialPeriod) draft.subscriptionData.triedPlans = [plan._id]
      if (hasBegun && status !== 'trialing') draft.subscriptionData.paidPlans = [plan._id]
    })
    if (!held || !hasBegun) continue
    const { owesSessions } = held as { owesSessions?: boolean }
    const begun = { begun: plan._id, ...(!owesSessions && { packsOf: plan._id }) }
    db.CardSubscriptions.change(held._id, draft => {
      Object.assign(draft, begun)
      if (draft.discount) draft.discount.isCounted = true
    })
  }
}

/** Every account charged the Spanish tax, wherever its business was. */
function chargeOwnTaxes() {
  for (const { _id, personalData, paymentsData } of db.Professionals.find()) {
    const { stripe_user_id: account, stripeTax: [tax] = [] } = paymentsData ?? {}
    if (!account || tax?.stripe_taxRate !== `txr_${account}`) continue
    const stripeTax = taxesOf(account, personalData?.countryCode)
    db.Professionals.change(_id, draft => Object.assign(draft.paymentsData!, { stripeTax }))
  }
}

/** Whether an invoice from before they named their plans was for one. */
const isForPlan = ({ _id, subscription }: CardInvoice) =>
  !!subscription ||
  db.CardCharges.find({ invoice: _id }).some(({ description }) => description.startsWith('Subscription'))

/** Invoices named neither their plan nor the day on which the money arrived. */
function namePaidPlans() {
  const paid = db.CardInvoices.find({ status: 'paid', paidAt: null }).map(invoice => {
    const charge = db.CardCharges.findOne({ invoice: invoice._id, status: 'succeeded' })
    return { invoice, paidAt: charge?.createdAt ?? invoice.createdAt }
  })
  for (const { invoice, paidAt } of paid.toSorted((one, other) => +one.paidAt - +other.paidAt)) {
    const { _id, account, customer, sold } = invoice
    const owner = db.Professionals.findOne({ 'paymentsData.stripe_user_id': account })?._id
    const named = sold && db.SubscriptionPlans.findOne({ owner, name: sold.name })?._id
    const held = db.Clients.findOne({ 'subscriptionData.stripeCustomer': customer })?.subscriptionData.plan_id
    const plan = invoice.plan ?? (isForPlan(invoice) ? (named ?? held) : undefined)
    const arrival = arrivalOf({ ...invoice, plan }, paidAt)
    db.CardInvoices.change(_id, draft => void Object.assign(draft, plan && { plan }, arrival))
  }
}

/** What was sent and never named stayed for good. */
function awaitNamesOfFiles() {
  for (const name of FILE_COLLECTIONS)
    for (const file of db[name].find()) if (isLeft(file)) awaitName(file._id)
}

/** Automations shared the note of what the team had planned, and the last of them won. */
function tellArchivings() {
  for (const { payload, at } of db.DueWork.find({ kind: 'archiveClient' }) as DueWork<string>[]) {
    const client = db.Clients.findOne(payload)
    if (!client || client.subscriptionData.archivedAt?.getTime() === at.getTime()) continue
    cancel('archiveClient', payload)
    archiveAfter(payload, at)
  }
}

/** Groups kept whoever had left the team, and their posts the reactions of deleted clients. */
function clearGroups() {
  for (const { _id } of db.Professionals.find({ 'subscriptionData.status': 'canceled' })) leaveGroups(_id)
  forgetReactions(id => !personOf(id))
}

/** What somebody weighed at the sign-up was written down as their goal, too. */
function forgetInventedGoals() {
  const isInvented = ({ id, goal, data }: Metric) => id === BODY_WEIGHT && !!goal && goal === data?.[0]?.y
  for (const { _id, evolution } of db.Clients.find({ 'evolution.metrics.id': BODY_WEIGHT })) {
    if (!evolution?.metrics?.some(isInvented)) continue
    db.Clients.change(_id, draft => {
      for (const metric of draft.evolution!.metrics!) if (isInvented(metric)) delete metric.goal
    })
  }
}

/** What was trained after it had been taken off the calendar no longer told for which task it stood. */
function nameLateResults() {
  const late = { formerTask: { $exists: true }, completed: true, removed: { $ne: true } }
  for (const event of db.CalEvents.find(late)) restore(event)
}

/** Whoever had signed up and may be anybody stood among all clients. */
function setApart() {
  for (const { _id: userId } of db.Users.find({ unconfirmed: true, byVisitor: true })) {
    const client = db.Clients.findOne({ userId })
    if (client && hasPassword(userId) && isUnknown(client))
      db.Clients.change(client._id, draft => void (draft.isApart = true))
  }
}

/** What folders of earlier versions lack, each by the name under which it is noted once it is there. */
const COMPLETIONS = {
  farDates: rightFarDates,
  missingFields: completeFields,
  adaptedPlans: tellAdaptedPlans,
  cardAccounts: openCardAccounts,
  closedSessions: chargeClosedSessions,
  leftOverPacks: renewLeftOverPacks,
  ownTaxes: chargeOwnTaxes,
  chargedSubscriptions: chargeOldSubscriptions,
  heldPlans: nameHeldPlans,
  paidPlans: namePaidPlans,
  packs: completePacks,
  lastPacks: noteLastPacks,
  nextPacks: tellPacksOfPlans,
  keptDays: keepDays,
  purchaseDays: nameDaysOfPurchases,
  archivings: tellArchivings,
  assignments: nameAssignments,
  groupAssignments: nameGroupAssignments,
  plansAhead: planWhatIsAhead,
  owners: nameOwners,
  visitors: nameVisitors,
  courses: () => void (db.AcademyCourses.findOne() ?? writeCourses()),
  exercises: () => void (db.Exercises.findOne() ?? writeExercises()),
  groupPeople: clearGroups,
  inventedGoals: forgetInventedGoals,
  lateResults: nameLateResults,
  foods: () => void (db.Food.findOne({ public: true }) ?? writeFoods()),
  foodNames: nameFoodsOfPlans,
  programs: layOutPrograms,
  plansInTasks: movePlansOfTasks,
  sessionCopies: cutSessionCopies,
  unconfirmedClients: setApart,
  voiceNotes: nameVoiceNotes,
  unnamedFiles: awaitNamesOfFiles,
  unpaidEnds: settleUnpaidEnds,
}

/** Does it once for each folder, before anybody can ask for anything. */
export function completeOlderData() {
  for (const [name, complete] of Object.entries(COMPLETIONS)) {
    const _id = `complete ${name}`
    if (db.Secrets.findOne(_id)) continue
    transaction(() => {
      complete()
      db.Secrets.insert({ _id, value: 'true' })
    })
  }
}
