import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import type { Plan } from '@/both/contract/products'
import { monthsAfter, storedDay } from '@/both/days'
import { isPlanOf } from '@/both/subscribeRules'
import { db } from '../../store/store'
import { payerOf } from '../payments'

/** The first and the last day of a period, such as "2028-01-31". */
export interface Period {
  from: string
  to: string
}

export interface Payment {
  day: string
  plan: string
  isFirst: boolean
  currency: string
  /** The client's name at the time of the payment. */
  name: string
  /** The ids of the trainers for whom the payment counts. Only set if the client was deleted. */
  carers?: readonly string[]
}

/** Returns the payments for plans that count in a period, by customer id. */
export function paymentsIn({ paymentsData }: Professional, { from, to }: Period) {
  const account = paymentsData?.stripe_user_id
  const within = { $gte: from, $lte: to }
  const days = [{ countsOn: within }, { countsOn: null, paidDay: within }]
  const arrived = { account, status: 'paid', plan: { $ne: null }, $or: days } as const
  const payments = new Map<string, Payment[]>()
  for (const invoice of account ? db.CardInvoices.find(arrived, { sort: { paidAt: 1 } }) : []) {
    const { customer, paidDay, countsOn = paidDay!, plan, isFirst = false, currency, carers } = invoice
    const payment = { day: countsOn, plan: plan!, isFirst, currency, carers, name: payerOf(invoice).name }
    payments.set(customer, [...(payments.get(customer) ?? []), payment])
  }
  return payments
}

/**
 * Returns the id of the plan that a client had in a period without payments. The plan was paid for several months in
 * advance, or is not paid yet.
 */
export function planWithin({ subscriptionData }: Client, plans: readonly Plan[], { from, to }: Period) {
  const { stripeCustomer: customer, start_date } = subscriptionData
  const paid = { customer: customer ?? '', plan: { $ne: null }, paidDay: { $lte: to } } as const
  const [last] = db.CardInvoices.find(paid, { sort: { paidAt: -1 }, limit: 1 })
  const plan = last && plans.find(({ _id }) => _id === last.plan)
  if (plan && from < monthsAfter(last.paidDay!, Number(plan.frecuency))) return plan._id
  const hasStarted = start_date && storedDay(start_date) <= to
  return hasStarted ? plans.find(each => isPlanOf(subscriptionData, each))?._id : undefined
}
