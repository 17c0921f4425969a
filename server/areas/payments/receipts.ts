import type { Receipt, ReceiptState } from '@/both/contract/payments'
import { datesIn } from '@/both/dateForms'
import { fullName } from '@/both/people'
import { currencyOf, receiptTotal } from '@/both/receiptSums'
import type { TextKey } from '@/i18n/keys'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { OF_CLIENTS } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { managedClient, ownClient, ownerOnly, teamOf, visibleClients } from '../../rights/rights'
import { pageOf } from '../../store/pages'
import { db } from '../../store/store'
import { textInAny } from '../../texts'
import { amountText } from './amountText'
import { asPayer } from './cardInvoices'

export const methods = defineMethods({
  saveReceipt(caller, { receipt }) {
    const owner = ownerOnly(caller)
    const payer = asPayer(ownClient(caller, receipt.clientId))
    const total = receiptTotal(receipt.products, receipt.disscount.value)
    const written = { professionalId: owner._id, payer, total, currency: currencyOf(owner) }
    return db.Receipts.insert({ ...receipt, ...written })
  },
  updateReceiptState(caller, { receiptId, newState }) {
    db.Receipts.change(ownReceipt(caller, receiptId)._id, receipt => (receipt.state = newState))
  },
  removeReceipt(caller, { receiptId }) {
    db.Receipts.remove(ownReceipt(caller, receiptId)._id)
  },
  getClientNameById: (caller, { clientId }) => fullName(managedClient(caller, clientId)),
})

export const publications = definePublications({
  allReceipts(caller, page, { clientId, from, before, lowest, highest, states }) {
    const seen = db.Receipts.find({ $and: [visibleReceipts(caller), clientId ? { clientId } : {}] }, NEWEST)
    const clientIds = clientId ? [clientId] : [...new Set(seen.map(receipt => receipt.clientId))]
    const clients = db.Clients.find(
      { ...visibleClients(caller), _id: { $in: clientIds } },
      OF_CLIENTS.inMenus(caller),
    )
    const names = new Map(clients.map(client => [client._id, fullName(client)]))
    const nameOf = (receipt: Receipt) => names.get(receipt.clientId) ?? receipt.payer?.name ?? ''
    const { found, count } = pageOf(seen, page, {
      text: receipt => [nameOf(receipt), ...searchTextsOf(receipt)].join('\n'),
      columns: { clientId: nameOf, products: ({ products }) => products[0]?.name },
      matches: ({ date, total, state }) =>
        (!from || date >= from) &&
        (!before || date < before) &&
        (lowest === undefined || total >= lowest) &&
        (highest === undefined || total <= highest) &&
        (!states?.length || states.includes(state)),
    })
    const shown = new Set(found.map(receipt => receipt.clientId))
    return {
      Receipts: found,
      Clients: clients.filter(({ _id }) => shown.has(_id)),
      counts: { found: count },
    }
  },
  receiptById: (caller, _id) => ({ Receipts: db.Receipts.find({ ...visibleReceipts(caller), _id }, READ) }),
  receiptSums(caller, { from, before }) {
    const date = { ...(from && { $gte: from }), $lt: before }
    const counts = { payed: 0, pending: 0 } as Record<ReceiptState | `${ReceiptState} ${string}`, number>
    for (const { state, total, currency } of db.Receipts.find({ ...visibleReceipts(caller), date }, SUMMED)) {
      counts[state]++
      counts[`${state} ${currency}`] = (counts[`${state} ${currency}`] ?? 0) + Math.round(total * 100)
    }
    return { counts }
  },
})

/** The payer's email address is not sent to the page. It is only used for mails. */
const READ = { fields: { 'payer.email': 0 } } as const
const NEWEST = { ...READ, sort: { date: -1 } } as const
const SUMMED = { fields: { state: 1, total: 1, currency: 1 } } as const

const STATES: Record<ReceiptState, TextKey> = {
  payed: 'payments.general.PAYED',
  pending: 'payments.general.PENDING',
}
/**
 * Returns the texts in which the search looks for a receipt. These are the texts that the list shows, and the amount
 * with a comma and with a point.
 */
const searchTextsOf = ({ products, total, currency, date, state }: Receipt) => [
  ...products.map(({ name }) => name),
  ...(['es', 'en'] as const).map(language => amountText(Math.round(total * 100), currency, language)),
  total.toFixed(2),
  datesIn('es', 'UTC').shortDay(date),
  textInAny(STATES[state]),
]

/** Selects the receipts that the caller may see. Only the owner also sees the receipts of deleted clients. */
function visibleReceipts(caller: Caller) {
  const ofTeam = { professionalId: teamOf(caller) }
  if (caller.role === 'professional') return ofTeam
  const clients = db.Clients.find(visibleClients(caller), { fields: { _id: 1 } })
  return { ...ofTeam, clientId: { $in: clients.map(({ _id }) => _id) } }
}

/**
 * Returns name and email address of a deleted client from the newest receipt, so that the owner can still mail receipts
 * to this person.
 */
export function formerPayer(caller: Caller, clientId: string) {
  if (caller.role !== 'professional' || db.Clients.findOne(clientId)) return undefined
  const ofClient = { professionalId: teamOf(caller), clientId, payer: { $ne: null } }
  const [receipt] = db.Receipts.find(ofClient, { sort: { date: -1 }, limit: 1 })
  const { payer: personalData, professionalId } = receipt ?? {}
  return personalData && { personalData, subscriptionData: { professionalId: professionalId! } }
}

const ownReceipt = (caller: Caller, _id: string) =>
  db.Receipts.findOne({ ...visibleReceipts(caller), _id }) ?? refuse('notFound')
