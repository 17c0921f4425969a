/**
 * The report that tells a team's owner how much to pay each collaborator. It lists the payments of the clients whom the
 * collaborator looks after, and the work that was planned for these clients.
 */
import type { Plan } from '@/both/contract/products'
import type { Client } from '@/both/contract/clients'
import type { Professional, ReportValues } from '@/both/contract/core'
import { fullName } from '@/both/people'
import { reportOf } from '@/both/ownSettings'
import { storedDay } from '@/both/days'
import { currencyOf } from '@/both/receiptSums'
import { storedNumber } from '@/both/storedNumber'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { ownerOnly, ownProfile } from '../../rights/rights'
import { inSlices } from '../../work/inSlices'
import { db } from '../../store/store'
import { careOf, clientsInCare } from '../clients'
import { paymentsIn, planWithin, type Payment, type Period } from './planPayments'

export const methods = defineMethods({
  async downloadInfoColl(caller, { _professionalId, startDate, endDate, configInform }) {
    const owner = ownerOnly(caller)
    ownProfile(caller, _professionalId)
    const period = { from: storedDay(startDate), to: storedDay(endDate) }
    if (period.from > period.to) refuse('badPeriod')
    const plans = db.SubscriptionPlans.find({ owner: owner._id })
    // The form does not show plans that are no longer sold, so their saved rates are used.
    const saved = reportOf(owner, plans)
    const rates = Object.fromEntries(plans.map(({ _id }) => [_id, { ...saved[_id], ...configInform[_id] }]))
    const payments = paymentsIn(owner, period)
    const usualCurrency = currencyOf(owner)
    const rows: Row[] = []
    for (const member of db.Professionals.find({ 'subscriptionData.teamProfessional': owner._id })) {
      const own: Row[] = []
      const add = (counted: Pick<Counted, 'client' | 'name' | 'payments'>) =>
        own.push(...rowsOf({ ...counted, member, plans, rates, period, usualCurrency }))
      await inSlices(clientsInCare(member._id), client => {
        const isCounted = careOf(client, member._id)
        const { stripeCustomer = '' } = client.subscriptionData
        const earned = (payments.get(stripeCustomer) ?? []).filter(({ day }) => isCounted(day))
        add({ client, name: fullName(client), payments: earned })
      })
      for (const paid of payments.values()) {
        const earned = paid.filter(({ carers }) => carers?.includes(member._id))
        if (earned.length) add({ name: earned[0]!.name, payments: earned })
      }
      own.sort((one, other) => one.Cliente.localeCompare(other.Cliente, 'es'))
      rows.push(...own, ...totalsOf(own))
    }
    return () => rows
  },
})

/** A row of the exported file. All exported files are in Spanish. */
type Row = ReturnType<typeof toRow>

interface Counted {
  member: Professional
  /** Undefined if the client was deleted. */
  client?: Client
  name: string
  payments: readonly Payment[]
  plans: readonly Plan[]
  rates: Record<string, Partial<ReportValues>>
  period: Period
  usualCurrency: string
}

const numberOf = (typed?: string) => storedNumber(typed) ?? 0
const toCents = (amount: number) => Math.round(amount * 100) / 100

/**
 * Returns the rows for one client of a collaborator: one for each plan that was paid. The last row also contains the
 * planned work. Without a payment, there is one row for the plan that the client had.
 */
function rowsOf({ member, client, name, payments, plans, rates, period, usualCurrency }: Counted) {
  const done = client ? countPlannedWork(client, member._id, period) : NO_WORK
  if (!payments.length && !done.workouts && !done.nutritionPlans) return []
  const paid = [...new Set(payments.map(({ plan }) => plan))]
  const shown = paid.length ? paid : [client && planWithin(client, plans, period)]
  return shown.map((planId, at, { length }) => {
    const ofPlan = payments.filter(({ plan }) => plan === planId)
    const plan = plans.find(({ _id }) => _id === planId)
    const { colabPrice, colabFirstPrice, numTask, numNutriPlan } = rates[planId ?? ''] ?? {}
    const first = ofPlan.filter(({ isFirst }) => isFirst).length
    const later = ofPlan.length - first
    const amount = first * numberOf(colabFirstPrice || colabPrice) + later * numberOf(colabPrice)
    return toRow({
      member: fullName(member),
      client: name,
      plan: plan?.name ?? '',
      currency: (ofPlan[0]?.currency ?? plan?.currency ?? usualCurrency).toUpperCase(),
      first,
      later,
      amount: toCents(amount),
      dueWorkouts: ofPlan.length * numberOf(numTask),
      dueNutritionPlans: ofPlan.length * numberOf(numNutriPlan),
      ...(at === length - 1 ? done : NO_WORK),
    })
  })
}

const NO_WORK = { workouts: 0, nutritionPlans: 0 }

const toRow = (line: {
  member: string
  client: string
  plan: string
  currency: string
  first: number
  later: number
  amount: number
  dueWorkouts: number
  workouts: number
  dueNutritionPlans: number
  nutritionPlans: number
}) => ({
  Colaborador: line.member,
  Cliente: line.client,
  Plan: line.plan,
  'Primeras cuotas': line.first,
  'Cuotas siguientes': line.later,
  Importe: line.amount,
  Moneda: line.currency,
  'Entrenamientos previstos': line.dueWorkouts,
  'Entrenamientos planificados': line.workouts,
  'Planes de nutrición previstos': line.dueNutritionPlans,
  'Planes de nutrición planificados': line.nutritionPlans,
})

interface Planned {
  professionalId: string
  day?: string
  date: Date
}

/**
 * Counts the workouts and nutrition plans on a client's calendar for which the trainer `memberId` is paid: those for
 * days on which this trainer looked after the client. Work that another trainer has planned is only counted if that
 * trainer did not look after the client on that day.
 */
function countPlannedWork(client: Client, memberId: string, { from, to }: Period) {
  const carers = new Map<string, (day: string) => boolean>()
  const caredFor = (id: string, day: string) => {
    if (id === client.subscriptionData.professionalId) return true
    const isInCare = carers.get(id) ?? careOf(client, id)
    carers.set(id, isInCare)
    return isInCare(day)
  }
  const isWithin = ({ professionalId, day, date }: Planned) => {
    const planned = day ?? storedDay(date)
    if (planned < from || to < planned || !caredFor(memberId, planned)) return false
    return professionalId === memberId || !caredFor(professionalId, planned)
  }
  const theirs = { clientId: client._id, removed: { $ne: true } }
  const meals = db.CalEventsNutrition.find(theirs).filter(isWithin)
  return {
    workouts: db.CalEvents.find({ ...theirs, type: 'workout' }).filter(isWithin).length,
    nutritionPlans: new Set(meals.map(({ nutritionPlanId }) => nutritionPlanId)).size,
  }
}

const SUMS = [
  'Primeras cuotas',
  'Cuotas siguientes',
  'Importe',
  'Entrenamientos previstos',
  'Entrenamientos planificados',
  'Planes de nutrición previstos',
  'Planes de nutrición planificados',
] as const

/** Returns one row of totals for each currency. */
const totalsOf = (rows: readonly Row[]) =>
  [...new Set(rows.map(row => row.Moneda))].map(currency => {
    const same = rows.filter(row => row.Moneda === currency)
    const sums = SUMS.map(column => [column, toCents(same.reduce((sum, row) => sum + row[column], 0))])
    return { ...same[0]!, Cliente: 'TOTAL', Plan: '', ...Object.fromEntries(sums) } as Row
  })
