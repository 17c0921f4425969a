import type { Professional } from '@/both/contract/core'
import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { payerOf } from '../payments'

export interface Period {
  from: string
  to: string
  zone: string
}

export interface Payment {
  day: string
  plan: string
  isFirst: boolean
  currency: string
  /** As the client was called then. */
  name: string
  /** Who looked after a client that is gone. */
  carers?: readonly string[]
}

/** What has arrived for plans between two days, both included, by customer. */
export function paymentsIn({ paymentsData }: Professional, { from, to, zone }: Period) {
  const account = paymentsData?.stripe_user_id
  const arrived = { account, status: 'paid', plan: { $ne: null }, paidAt: { $ne: null } } as const
  const payments = new Map<string, Payment[]>()
  for (const invoice of account ? db.CardInvoices.find(arrived, { sort: { paidAt: 1 } }) : []) {
    const { customer, paidAt, plan, isFirst = false, currency, carers } = invoice
    const day = dayIn(zone, paidAt!)
    if (day < from || to < day) continue
    const payment = { day, plan: plan!, isFirst, currency, carers, name: payerOf(invoice).name }
    payments.set(customer, [...(payments.get(customer) ?? []), payment])
  }
  return payments
}
