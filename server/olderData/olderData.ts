/**
 * Completes data that was stored by earlier versions of the application. Each function in `COMPLETIONS` runs once for a
 * data folder. After that, its name in `COMPLETIONS` is stored, so these names must not be changed.
 */
import { hasNeverPaid, isRunningAt } from '@/both/clientSubscription'
import { FILE_COLLECTIONS } from '@/both/collectionNames'
import type { Automation } from '@/both/contract/automations'
import type { Metric } from '@/both/contract/evolution'
import { BODY_WEIGHT } from '@/both/storedWords'
import { hasPassword } from '../areas/accounts'
import { archiveAfter, givePlanLimit } from '../areas/clients'
import { removeReactions, personOf } from '../areas/groups'
import { paidFieldsOf, taxesOf } from '../areas/payments'
import { restoreEvent } from '../areas/tasks'
import { leaveGroups } from '../areas/team'
import { writeCourses } from '../demo/academy'
import { writeExercises } from '../demo/exercises'
import { writeFoods } from '../demo/foods'
import { deleteIfUnused, isUnreferenced } from '../http/fileAccess'
import { isUnknownClient } from '../mails/recipients'
import type { CardInvoice, DueWork } from '../store/serverTables'
import { db, transaction } from '../store/store'
import { now } from '../time/clock'
import { cancel } from '../work/dueWork'
import { markAdaptedPlans } from './adaptedPlans'
import { correctFarDates } from './farDates'
import { addFoodNames } from './foodNames'
import { addGroupAssignments, moveVoiceNotes } from './groupContent'
import { addDaysOfMoneyAndCare, completePurchases, moveFormerFirstPayments } from './paymentDays'
import { completeFields, addMissingOwners, addParticipants } from './missingFields'
import {
  chargeClosedSessions,
  completeVouchers,
  storeLastVoucherDates,
  renewLeftOverVouchers,
  updateNextVouchers,
} from './vouchers'
import { addAssignments, scheduleComingEvents } from './comingEvents'
import { chargeOldSubscriptions } from './oldSubscriptions'
import { clearLocations } from './photoLocations'
import { movePlansOfTasks } from './plansInTasks'
import { cutSessionCopies } from './sessionCopies'
import { settleUnpaidPlans } from './unpaidPlans'
import './clientAssignments'
import './sessionNotices'

/** Adds the missing `CardAccounts` of businesses that already take cards. */
function openCardAccounts() {
  for (const { createdAt, personalData, paymentsData } of db.Professionals.find()) {
    const _id = paymentsData?.stripe_user_id
    if (!_id || db.CardAccounts.findOne(_id)) continue
    db.CardAccounts.insert({ _id, email: personalData?.email ?? '', createdAt: createdAt ?? new Date() })
  }
}

/**
 * Adds an empty list of weeks to programs that only have a name. Without this list, the programs could not be given to
 * clients.
 */
function addProgramWeeks() {
  for (const { _id, program } of db.Programs.find()) {
    if (!Array.isArray(program)) continue
    db.Programs.change(_id, draft => {
      Object.assign(draft, { description: '', weeksCounter: 0, program: { weeks: [] } })
    })
  }
}

/** Adds the id of the plan to subscriptions. Earlier versions of the application only stored the name of the plan. */
function addPlanIds() {
  for (const { _id, subscriptionData } of db.Clients.find({ 'subscriptionData.plan_id': null })) {
    const { professionalId: owner, stripeSubscription, status, plan_name: name } = subscriptionData
    const held = db.CardSubscriptions.findOne(stripeSubscription ?? '')
    const plan = db.SubscriptionPlans.findOne(held ? held.plan : { owner, name: name ?? '' })
    if (!plan) continue
    const hasBegun = !hasNeverPaid(subscriptionData)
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

/** Replaces the Spanish tax, which all businesses had, by the tax of their own country. */
function chargeOwnTaxes() {
  for (const { _id, personalData, paymentsData } of db.Professionals.find()) {
    const { stripe_user_id: account, stripeTax: [tax] = [] } = paymentsData ?? {}
    if (!account || tax?.stripe_taxRate !== `txr_${account}`) continue
    const stripeTax = taxesOf(account, personalData?.countryCode)
    db.Professionals.change(_id, draft => Object.assign(draft.paymentsData!, { stripeTax }))
  }
}

/**
 * Whether an invoice was for a plan. Older invoices have no `subscription`, so the description of their charge is
 * checked.
 */
const isForPlan = ({ _id, subscription }: CardInvoice) =>
  !!subscription ||
  db.CardCharges.find({ invoice: _id }).some(({ description }) => description.startsWith('Subscription'))

/** Adds the plan, and the day of the payment, to paid invoices. */
function addPlansToInvoices() {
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
    const arrival = paidFieldsOf({ ...invoice, plan }, paidAt)
    db.CardInvoices.change(_id, draft => void Object.assign(draft, plan && { plan }, arrival))
  }
}

/** Plans the deletion of uploaded files to which no document refers. */
function scheduleUnusedFiles() {
  for (const name of FILE_COLLECTIONS)
    for (const file of db[name].find()) if (isUnreferenced(file)) deleteIfUnused(file._id)
}

/**
 * Automations and team members can plan when a client will be archived. Stores these two dates separately, because one
 * could overwrite the other in earlier versions of the application.
 */
function separateArchivings() {
  for (const { payload, at } of db.DueWork.find({ kind: 'archiveClient' }) as DueWork<string>[]) {
    const client = db.Clients.findOne(payload)
    if (!client || client.subscriptionData.archivedAt?.getTime() === at.getTime()) continue
    cancel('archiveClient', payload)
    archiveAfter(payload, at)
  }
}

/** Removes former members of the team from groups, and the reactions of deleted clients from posts. */
function clearGroups() {
  for (const { _id } of db.Professionals.find({ 'subscriptionData.status': 'canceled' })) leaveGroups(_id)
  removeReactions(id => !personOf(id))
}

/** Removes the bookings of deleted clients from the history of the agenda, because they contain the clients' names. */
function clearHistory() {
  for (const { _id, clientId } of db.ActivityHistory.find({ clientId: { $exists: true } }))
    if (!db.Clients.findOne(clientId!)) db.ActivityHistory.remove(_id)
}

/** Removes goals that are equal to the client's weight at the sign-up. The client did not choose these goals. */
function deleteInventedGoals() {
  const isInvented = ({ id, goal, data }: Metric) => id === BODY_WEIGHT && !!goal && goal === data?.[0]?.y
  for (const { _id, evolution } of db.Clients.find({ 'evolution.metrics.id': BODY_WEIGHT })) {
    if (!evolution?.metrics?.some(isInvented)) continue
    db.Clients.change(_id, draft => {
      for (const metric of draft.evolution!.metrics!) if (isInvented(metric)) delete metric.goal
    })
  }
}

/** Restores `programTask` in events that were completed after they had been removed from the calendar. */
function restoreLateTasks() {
  const late = { formerTask: { $exists: true }, completed: true, removed: { $ne: true } }
  for (const event of db.CalEvents.find(late)) restoreEvent(event)
}

/**
 * Marks clients who have neither confirmed their email address nor paid anything (`isApart`). Earlier versions of the
 * application listed them among all clients.
 */
function markUnconfirmedClients() {
  for (const { _id: userId } of db.Users.find({ unconfirmed: true, byVisitor: true })) {
    const client = db.Clients.findOne({ userId })
    if (client && hasPassword(userId) && isUnknownClient(client))
      db.Clients.change(client._id, draft => void (draft.isApart = true))
  }
}

/**
 * Adds the plan or add-on to chat limits that came with one, so that the client's next plan ends them. Earlier versions of
 * the application only marked some limits of add-ons (`fromAddon`). All other limits are compared with those of the
 * products that the client has or had.
 */
function addProductsToLimits() {
  for (const { _id, subscriptionData } of db.Clients.find({ 'subscriptionData.configChat': { $ne: null } })) {
    const {
      configChat,
      stripeSubscription = '',
      plan_id = '',
      paidPlans = [],
      triedPlans = [],
      purchasedAddons = [],
    } = subscriptionData
    const { fromAddon, ...limits } = configChat as NonNullable<typeof configChat> & { fromAddon?: boolean }
    // The plan whose content the client has got last. After a change of plan, `plan_id` can already be the next one.
    const { begun = plan_id } = db.CardSubscriptions.findOne(stripeSubscription) ?? {}
    const running = isRunningAt(subscriptionData, now()) ? db.SubscriptionPlans.findOne(begun) : undefined
    // A plan with a limit has replaced the limits of former plans. If such a limit applies again, the team has set it.
    const isLimited = running?.automations?.some(({ type }) => type === 'limitChat')
    const planIds = isLimited ? [begun] : [begun, ...paidPlans, ...triedPlans]
    const plans = planIds.map(id => db.SubscriptionPlans.findOne(id))
    const addons = purchasedAddons.map(addon => db.Addons.findOne(addon._id))
    const hasLimit = (automation: Automation) =>
      automation.type === 'limitChat' && Number(automation.numLimitChat) === limits.numLimitChat
    const product = fromAddon
      ? addons[0]
      : [...plans, ...addons].find(product => product?.automations?.some(hasLimit))
    db.Clients.change(_id, draft => {
      draft.subscriptionData.configChat = { ...limits, productId: product?._id }
    })
    // More messages than the former plan allowed come now, not only with the next payment, which can be a year away.
    if (running && !isLimited && planIds.includes(product?._id ?? '')) givePlanLimit(_id, running, 'change')
  }
}

/**
 * The functions that complete data. The name of each function is stored after it has run, so names must not be changed.
 */
const COMPLETIONS = {
  farDates: correctFarDates,
  missingFields: completeFields,
  adaptedPlans: markAdaptedPlans,
  cardAccounts: openCardAccounts,
  closedSessions: chargeClosedSessions,
  leftOverPacks: renewLeftOverVouchers,
  ownTaxes: chargeOwnTaxes,
  chargedSubscriptions: chargeOldSubscriptions,
  heldPlans: addPlanIds,
  productLimits: addProductsToLimits,
  paidPlans: addPlansToInvoices,
  packs: completeVouchers,
  lastPacks: storeLastVoucherDates,
  nextPacks: updateNextVouchers,
  keptDays: addDaysOfMoneyAndCare,
  firstPayments: moveFormerFirstPayments,
  purchases: completePurchases,
  archivings: separateArchivings,
  assignments: addAssignments,
  groupAssignments: addGroupAssignments,
  plansAhead: scheduleComingEvents,
  owners: addMissingOwners,
  visitors: addParticipants,
  courses: () => void (db.AcademyCourses.findOne() ?? writeCourses()),
  exercises: () => void (db.Exercises.findOne() ?? writeExercises()),
  groupPeople: clearGroups,
  historyPeople: clearHistory,
  inventedGoals: deleteInventedGoals,
  lateResults: restoreLateTasks,
  foods: () => void (db.Food.findOne({ public: true }) ?? writeFoods()),
  foodNames: addFoodNames,
  programs: addProgramWeeks,
  photoLocations: clearLocations,
  plansInTasks: movePlansOfTasks,
  sessionCopies: cutSessionCopies,
  unconfirmedClients: markUnconfirmedClients,
  voiceNotes: moveVoiceNotes,
  unnamedFiles: scheduleUnusedFiles,
  unpaidEnds: settleUnpaidPlans,
}

/**
 * Runs the functions in `COMPLETIONS` that have not run for this data folder yet. Call it before the server accepts
 * requests.
 */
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
