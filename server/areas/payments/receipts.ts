import { fullName } from '@/both/people'
import { currencyOf, receiptTotal } from '@/both/receiptSums'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { OF_CLIENTS } from '../../connection/readable'
import { refuse } from '../../connection/refuse'
import { managedClient, ownClient, ownerOnly, teamOf, visibleClients } from '../../connection/rights'
import { db } from '../../store/store'

export const methods = defineMethods({
  saveReceipt(caller, { receipt }) {
    const owner = ownerOnly(caller)
    ownClient(caller, receipt.clientId)
    const total = receiptTotal(receipt.products, receipt.disscount.value)
    return db.Receipts.insert({ ...receipt, professionalId: owner._id, total, currency: currencyOf(owner) })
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
  allReceipts(caller, clientId) {
    const found = db.Receipts.find({ $and: [visibleReceipts(caller), clientId ? { clientId } : {}] })
    const clients = [...new Set(found.map(receipt => receipt.clientId))]
    return {
      Receipts: found,
      Clients: db.Clients.find(
        { ...visibleClients(caller), _id: { $in: clients } },
        OF_CLIENTS.inMenus(caller),
      ),
    }
  },
})

/** The owner keeps the receipts of clients who are gone, too. */
function visibleReceipts(caller: Caller) {
  const ofTeam = { professionalId: teamOf(caller) }
  if (caller.role === 'professional') return ofTeam
  const clients = db.Clients.find(visibleClients(caller), { fields: { _id: 1 } })
  return { ...ofTeam, clientId: { $in: clients.map(({ _id }) => _id) } }
}

const ownReceipt = (caller: Caller, _id: string) =>
  db.Receipts.findOne({ ...visibleReceipts(caller), _id }) ?? refuse('notFound', 'Este recibo ya no existe.')
