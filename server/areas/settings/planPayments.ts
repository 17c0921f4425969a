import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import type { Plan } from '@/both/contract/products'
import { monthsAfter, storedDay } from '@/both/days'
import { isPlanOf } from '@/both/subscribeRules'
import { db } from '../../store/store'
import { payerOf } from '../payments'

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
  /** The trainers who looked after a client who was deleted since. */
  carers?: readonly string[]
}

/** Returns the payments for plans between two days, both included, by customer id. */
export function paymentsIn({ paymentsData }: Professional, { from, to }: Period) {
  const account = paymentsData?.stripe_user_id
  const arrived = { account, status: 'paid', plan: { $ne: null }, paidDay: { $gte: from, $lte: to } } as const
  const payments = new Map<string, Payment[]>()
  for (const invoice of account ? db.CardInvoices.find(arrived, { sort: { paidAt: 1 } }) : []) {
    const { customer, paidDay, plan, isFirst = false, currency, carers } = invoice
    const payment = { day: paidDay!, plan: plan!, isFirst, currency, carers, name: payerOf(invoice).name }
    payments.set(customer, [...(payments.get(customer) ?? []), payment])
  }
  return payments
}

/** Returns the plan that a client had in a period without a payment: one that was paid for longer, or not paid yet. */
export function planWithin({ subscriptionData }: Client, plans: readonly Plan[], { from, to }: Period) {
  const { stripeCustomer: customer, start_date } = subscriptionData
  const paid = { customer: customer ?? '', plan: { $ne: null }, paidDay: { $lte: to } } as const
  const [last] = db.CardInvoices.find(paid, { sort: { paidAt: -1 }, limit: 1 })
  const plan = last && plans.find(({ _id }) => _id === last.plan)
  if (plan && from < monthsAfter(last.paidDay!, Number(plan.frecuency))) return plan._id
  const hadBegun = start_date && storedDay(start_date) <= to
  return hadBegun ? plans.find(held => isPlanOf(subscriptionData, held))?._id : undefined
}
