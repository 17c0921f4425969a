import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { isPermitted, ownerOnly, teamOf, visibleClients } from '../../rights/rights'
import { db } from '../../store/store'
import { afterRefund } from '../vouchers'
import { cardInvoices, refundedAmount } from './cardInvoices'
import { mailRefund } from './invoiceMails'
import { refundCardPayment } from './ledger'
import { accountOfTeam } from './seller'

export const methods = defineMethods({
  stripeInvoicesList(caller, { stripeCustomer, item, loadNewer, search }) {
    if (stripeCustomer) checkCustomer(caller, stripeCustomer)
    else ownerOnly(caller)
    const account = accountOfTeam(teamOf(caller))
    if (!account) return { data: [], has_more: false }
    const mayReadEmails = isPermitted(caller, 'user_info')
    const invoices = cardInvoices(account, {
      item: item || undefined,
      newer: loadNewer,
      customer: stripeCustomer,
      search,
      // Otherwise, collaborators could find out a hidden address by searching for parts of it.
      searchesEmails: mayReadEmails,
    })
    if (mayReadEmails) return invoices
    return { ...invoices, data: invoices.data.map(invoice => ({ ...invoice, customer_email: '' })) }
  },
  createCreditNote(caller, { invoiceId, amount }, shownAmount) {
    const account = accountOfTeam(teamOf(caller)) ?? refuse('noAccount')
    const before = db.CardInvoices.findOne({ _id: invoiceId, account }) ?? refuse('notFound')
    if (shownAmount !== undefined && shownAmount !== refundedAmount(before)) refuse('refundedMeanwhile')
    const { customer, total } = refundCardPayment(account, invoiceId, amount)
    const invoice = db.CardInvoices.findOne(invoiceId)!
    if (refundedAmount(invoice) >= total) afterRefund(customer, invoiceId)
    mailRefund(invoice, amount)
  },
})

const checkCustomer = (caller: Caller, stripeCustomer: string) =>
  (teamOf(caller) &&
    db.Clients.findOne({ ...visibleClients(caller), 'subscriptionData.stripeCustomer': stripeCustomer })) ??
  refuse('notFound')
