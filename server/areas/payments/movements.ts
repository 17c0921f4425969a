import type { Charge, Movement, RowsWanted, Payout } from '@/both/contract/payments'
import { storedDay } from '@/both/days'
import { mostClients } from '@/both/ownSettings'
import type { Selector } from '@/both/selector/types'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { applyChange } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { ownerOnly } from '../../rights/rights'
import { db } from '../../store/store'
import { calculatedClientsOfTeam } from '../sharing'
import { createLogin, redeemCode, taxesOf } from './account'
import { payerOf, refundedAmount } from './cardInvoices'
import { balanceOf } from './ledger'
import type { CardCharge, CardMovement, CardPayout } from '../../store/serverTables'

// Pages also send the id of an account, but it is ignored. The server always uses the account of the caller's business.
const ownersAccount = (caller: Caller) => ownerOnly(caller).paymentsData?.stripe_user_id

const connectedAccount = (caller: Caller) => ownersAccount(caller) ?? refuse('noAccount')

export const methods = defineMethods({
  expressAccountConnection(caller, code) {
    const { _id, personalData, paymentsData } = ownerOnly(caller)
    if (paymentsData?.stripe_user_id) refuse('hasAccount')
    const stripe_user_id = redeemCode(code)
    const stripeTax = taxesOf(stripe_user_id, personalData?.countryCode)
    db.Professionals.change(_id, draft => {
      draft.paymentsData = { ...draft.paymentsData, stripe_user_id, stripeTax }
    })
  },
  stripeCreateLoginLink: caller => ({ url: createLogin(connectedAccount(caller)) }),
  stripeRetrieveBalance(caller) {
    const { available, pending } = balanceOf(connectedAccount(caller))
    const asList = (amounts: Map<string, number>) =>
      [...amounts].map(([currency, amount]) => ({ currency, amount }))
    return { available: asList(available), pending: asList(pending) }
  },
  stripePayoutsListInTransit(caller) {
    const inTransit = { account: connectedAccount(caller), arrivesAt: { $gt: now() } }
    return { data: db.CardPayouts.find(inTransit, NEWEST).map(toPayout) }
  },
  stripePayoutsList: (caller, _account, page) =>
    pageOf(db.CardPayouts, { account: ownersAccount(caller) }, toPayout, page),
  stripeChargesList: (caller, _account, page) =>
    pageOf(db.CardCharges, { account: ownersAccount(caller) }, toCharge, page),
  stripeChargesListLimitByDate(caller, { pastLimitDate, futureLimitDate }) {
    const from = pastLimitDate === 'all' ? undefined : pastLimitDate
    const inPeriod = { account: ownersAccount(caller), ...onDays(from, futureLimitDate) }
    const count = (status: CardCharge['status']) => db.CardCharges.count({ ...inPeriod, status })
    return { succeeded: count('succeeded'), pending: count('pending'), failed: count('failed') }
  },
  stripeBalanceTransactionsList: (caller, _account, page) =>
    pageOf(db.CardMovements, { account: ownersAccount(caller) }, toMovement, page),
  stripeBalanceTransactionsListFilter(caller, { startDate, endDate, type, lowest, highest }, page) {
    const selector = {
      account: ownersAccount(caller),
      ...(type && { type }),
      ...onDays(startDate, endDate),
      ...between('amount', lowest, highest),
    }
    return pageOf(db.CardMovements, selector, toMovement, page)
  },
  countAllClients: caller => calculatedClientsOfTeam(ownerOnly(caller)._id),
  modifyMaxActiveClients(caller, wanted, start) {
    db.Professionals.change(ownerOnly(caller)._id, draft => {
      const maxActiveClients = applyChange(mostClients(draft), start, wanted)
      draft.paymentsData = { ...draft.paymentsData, maxActiveClients }
    })
  },
})

const NEWEST = { sort: { createdAt: -1 } } as const

const between = (field: string, from?: string | number | null, to?: string | number | null) => {
  const bounds = { ...(from != null && { $gte: from }), ...(to != null && { $lte: to }) }
  return Object.keys(bounds).length ? { [field]: bounds } : {}
}
const onDays = (from?: Date | null, to?: Date | null) =>
  between('day', from && storedDay(from), to && storedDay(to))

/** Returns a selector for a typed amount, with comma or point: "49" finds 49.00 to 49.99, incoming and outgoing. */
function amountSelector(search: string): Selector | undefined {
  const withoutThousands = search.trim().replace(/(\d)[.,](?=\d{3}(?!\d))/g, '$1')
  const typed = /^[-−]?\s*(\d{1,9})(?:[.,](\d{0,2}))?(?:\s*\D{1,3})?$/.exec(withoutThousands)
  if (!typed) return undefined
  const [, whole, part = ''] = typed
  const lowest = Number(whole) * 100 + Number(part.padEnd(2, '0'))
  const highest = Number(whole) * 100 + Number(part.padEnd(2, '9'))
  const range = (from: number, to: number) => ({ amount: { $gte: from, $lte: to } })
  return { $or: [range(lowest, highest), range(-highest, -lowest)] }
}

interface Rows<Row> {
  find(
    selector: Selector,
    options: { sort: Record<string, 1 | -1>; skip: number; limit: number },
  ): readonly Row[]
  count(selector: Selector): number
}

function pageOf<Row, Shown>(
  table: Rows<Row>,
  selector: Selector,
  toShown: (row: Row) => Shown,
  { page, pageSize, sort, search }: RowsWanted = { page: 1, pageSize: 100 },
) {
  if (!selector.account) return { data: [], total: 0 }
  const matchesSearch = search?.trim() ? amountSelector(search) : {}
  if (!matchesSearch) return { data: [], total: 0 }
  const selected = { $and: [selector, matchesSearch] }
  const [field, descending] = [sort?.key ?? 'created', sort?.descending ?? true]
  const order: Record<string, 1 | -1> = { [field === 'created' ? 'createdAt' : field]: descending ? -1 : 1 }
  const rows = table.find(selected, {
    // Rows with equal values need a fixed order. Otherwise a row could appear on two pages, or on none.
    sort: { ...order, _id: 1 },
    skip: (page - 1) * pageSize,
    limit: pageSize,
  })
  return { data: rows.map(toShown), total: table.count(selected) }
}

const seconds = (date: Date) => Math.trunc(date.getTime() / 1000)

function toMovement({ _id, account: _, createdAt, availableAt: __, ...fields }: CardMovement): Movement {
  return { ...fields, id: _id, created: seconds(createdAt) }
}

function toPayout({ _id, amount, currency, createdAt, arrivesAt, day, arrivalDay }: CardPayout): Payout {
  const status = arrivesAt > now() ? 'in_transit' : 'paid'
  return {
    id: _id,
    amount,
    currency,
    status,
    day,
    arrivalDay,
    created: seconds(createdAt),
    arrival_date: seconds(arrivesAt),
  }
}

function toCharge(charge: CardCharge): Charge {
  const { _id, customer, amount, currency, status, description, createdAt, day } = charge
  const invoice = db.CardInvoices.findOne(charge.invoice)
  return {
    id: _id,
    created: seconds(createdAt),
    day,
    amount,
    currency,
    status,
    description,
    amount_refunded: invoice ? refundedAmount(invoice) : 0,
    customer: { id: customer, ...payerOf(invoice ?? { customer }) },
  }
}
