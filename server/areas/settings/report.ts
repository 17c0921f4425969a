import type { Plan } from '@/both/contract/products'
import type { Client } from '@/both/contract/clients'
import type { Professional, ReportValues } from '@/both/contract/core'
import { fullName } from '@/both/people'
import { reportOf } from '@/both/ownSettings'
import { isPlanOf } from '@/both/takingPlan'
import { currencyOf } from '@/both/receiptSums'
import { storedNumber } from '@/both/storedNumber'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { ownerOnly, ownProfile } from '../../connection/rights'
import { inSlices } from '../../work/inSlices'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { careOf, clientsInCare } from '../clients'
import { chargesBetween } from './charges'

export const methods = defineMethods({
  async downloadInfoColl(caller, { _professionalId, startDate, endDate, configInform }) {
    const owner = ownerOnly(caller)
    ownProfile(caller, _professionalId)
    const [from, to] = [startDate, endDate].map(date => date.toISOString().slice(0, 10)) as [string, string]
    if (from > to) refuse('badPeriod', 'El primer día no puede ser posterior al último.')
    const plans = db.SubscriptionPlans.find({ owner: owner._id })
    const usual = reportOf({}, plans)
    const period = { from, to, zone: zoneOf(owner.userId) }
    const usualCurrency = currencyOf(owner)
    const rows: Row[] = []
    for (const member of db.Professionals.find({ 'subscriptionData.teamProfessional': owner._id })) {
      const own: Row[] = []
      await inSlices(clientsInCare(member._id), client => {
        const plan = plans.find(plan => isPlanOf(client.subscriptionData, plan))
        const values = plan && { ...usual[plan._id], ...configInform[plan._id] }
        const row = rowOf({ member, client, plan, values, period, usualCurrency })
        if (row) own.push(row)
      })
      own.sort((one, other) => one.Cliente.localeCompare(other.Cliente, 'es'))
      rows.push(...own, ...totalsOf(own))
    }
    return () => rows
  },
})

/** A line of the file, which speaks Spanish as all exported files do. */
type Row = ReturnType<typeof lineOf>

interface Counted {
  member: Professional
  client: Client
  plan?: Plan
  values?: ReportValues
  period: { from: string; to: string; zone: string }
  usualCurrency: string
}

const numberOf = (typed?: string) => storedNumber(typed) ?? 0
const toCents = (amount: number) => Math.round(amount * 100) / 100

/** A trial is not paid for: what is due begins with the payment after it. */
function paying(client: Client) {
  const { start_date, planActiveDate, stripeSubscription: subscription } = client.subscriptionData
  const isTried = !!planActiveDate && planActiveDate.getTime() === start_date?.getTime()
  if (!isTried) return client
  const paid = { subscription, status: 'paid' } as const
  const first = db.CardInvoices.findOne(paid, { sort: { createdAt: 1 } })
  const subscriptionData = { ...client.subscriptionData, planActiveDate: first?.createdAt }
  return first && { ...client, subscriptionData }
}

function rowOf({ member, client, plan, values, period, usualCurrency }: Counted) {
  const isCounted = careOf(client, member._id, period.zone)
  const payer = paying(client)
  const { first, later } =
    plan && payer ? chargesBetween(payer, plan, { ...period, isCounted }) : { first: 0, later: 0 }
  const done = doneFor(client, member._id, period)
  if (!first && !later && !done.workouts && !done.nutritionPlans) return undefined
  const rate = numberOf(values?.colabPrice)
  const firstRate = values?.colabFirstPrice ? numberOf(values.colabFirstPrice) : rate
  return lineOf({
    member: fullName(member),
    client: fullName(client),
    plan: plan?.name ?? '',
    currency: (plan?.currency ?? usualCurrency).toUpperCase(),
    first,
    later,
    amount: toCents(first * firstRate + later * rate),
    dueWorkouts: (first + later) * numberOf(values?.numTask),
    dueNutritionPlans: (first + later) * numberOf(values?.numNutriPlan),
    ...done,
  })
}

const lineOf = (line: {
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
 * What was planned for a client, by the days for which it is planned: it belongs to whoever planned it, and after a
 * change to whoever looked after the client on that day.
 */
function doneFor(client: Client, memberId: string, { from, to, zone }: Counted['period']) {
  const carers = new Map<string, (day: string) => boolean>()
  const caredFor = (id: string, day: string) => {
    if (id === client.subscriptionData.professionalId) return true
    const isInCare = carers.get(id) ?? careOf(client, id, zone)
    carers.set(id, isInCare)
    return isInCare(day)
  }
  const isWithin = ({ professionalId, day, date }: Planned) => {
    const planned = day ?? dayIn(zone, date)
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

/** One for each currency. */
const totalsOf = (rows: readonly Row[]) =>
  [...new Set(rows.map(row => row.Moneda))].map(currency => {
    const same = rows.filter(row => row.Moneda === currency)
    const sums = SUMS.map(column => [column, toCents(same.reduce((sum, row) => sum + row[column], 0))])
    return { ...same[0]!, Cliente: 'TOTAL', Plan: '', ...Object.fromEntries(sums) } as Row
  })
