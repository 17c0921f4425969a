import type { IncomingMessage, ServerResponse } from 'node:http'
import { hasSubscription } from '@/both/clientSubscription'
import { checkoutPath } from '@/both/checkoutLink'
import type { Client } from '@/both/contract/clients'
import { escapeMarkup } from '@/both/escapeMarkup'
import { refuse } from '../../rights/refuse'
import { sendServicePage } from '../../http/servicePages'
import { db, transaction } from '../../store/store'
import { serverText } from '../../texts'
import { now } from '../../time/clock'
import {
  amountText,
  clientOf,
  languageFor,
  mailInvoice,
  openInvoicesOf,
  payCardInvoice,
  payerOf,
  invoicePageUrl,
} from '../payments'
import { describeOpenInvoice } from './describeOpenInvoice'
import { afterPayment } from './latePayment'
import type { CardInvoice } from '../../store/serverTables'

/** Returns the address of the page where a client can pay the newest open invoice, or undefined if nothing is open. */
export const openInvoiceUrl = (client: Pick<Client, 'subscriptionData'>) => openInvoiceOf(client)?.url

/**
 * Returns the newest open invoice of a client, with the name of the plan or product. The invoice may belong to a plan
 * that has ended.
 */
export const openInvoiceOf = ({ subscriptionData }: Pick<Client, 'subscriptionData'>) => {
  const [invoice] = openInvoicesOf(subscriptionData.stripeCustomer)
  if (!invoice) return undefined
  const { _id, sold, total, currency } = invoice
  return { url: invoicePageUrl(_id), name: sold?.name ?? subscriptionData.plan_name ?? '', total, currency }
}

/** Returns the status of an open payment, or an empty text if the invoice is paid or void. */
export const statusOfPayment = ({ _id, status }: CardInvoice) => {
  if (status !== 'open') return ''
  const last = db.CardCharges.findOne({ invoice: _id }, { sort: { createdAt: -1 } })
  return last?.status === 'pending' ? 'processing' : 'declined'
}

const invoiceOf = (id: string) => db.CardInvoices.findOne(id) ?? refuse('notFound')

/**
 * Returns the path where the client can buy the plan of a void invoice again, or undefined if the client has a plan.
 */
function pathToPlan(invoice: CardInvoice) {
  const { plan = '' } = invoice
  const client = clientOf(invoice)
  if (client && hasSubscription(client.subscriptionData, now())) return undefined
  const { owner = '' } = db.SubscriptionPlans.findOne({ _id: plan, removed: false }) ?? {}
  const { subdomain } = db.Professionals.findOne(owner)?.personalData ?? {}
  return subdomain && checkoutPath(subdomain, { product: plan })
}

/**
 * Sends the page where an invoice can be paid, instead of the card provider's page. Everybody who knows the address can
 * open the page.
 */
export function sendHostedInvoice(request: IncomingMessage, response: ServerResponse, [id]: string[]) {
  const invoice = invoiceOf(id!)
  const { number, total, currency, status } = invoice
  const language = languageFor(invoice)
  const words = serverText('payments.invoicePage')[language]
  const amount = escapeMarkup(amountText(total, currency, language))
  const again = pathToPlan(invoice)
  const states = {
    open: `<p>${escapeMarkup(describeOpenInvoice(invoice)?.[language] ?? '')}</p>`,
    paid: `<p>${words.paid}</p><a href="/invoices/${escapeMarkup(id!)}.pdf">${words.see}</a>`,
    void: `<p>${words.void}</p>${again ? `<a href="${escapeMarkup(again)}">${words.again}</a>` : ''}
    <a href="/upgrade-shop">${words.plans}</a>`,
  }
  return sendServicePage(
    request,
    response,
    words.invoice,
    `<h1>${words.invoice} ${escapeMarkup(number)}</h1>
    <p>${escapeMarkup(payerOf(invoice).name)}</p><dl><dt>${words.amount}</dt><dd>${amount}</dd></dl>${states[status]}
    ${status === 'open' ? `<form method="post" action="${invoicePageUrl(id!)}"><button>${words.pay} ${amount}</button></form>` : ''}
    <a href="/mas">${words.back}</a>`,
    language,
  )
}

export function payHostedInvoice(_: IncomingMessage, response: ServerResponse, [id]: string[]) {
  transaction(() => {
    const invoice = invoiceOf(id!)
    // The button may be clicked twice. The second request must not pay again.
    if (invoice.status !== 'open') return
    payCardInvoice(id!)
    // Later payments use the card with which this invoice was paid.
    if (invoice.subscription)
      db.CardSubscriptions.change(invoice.subscription, draft => (draft.card = 'succeeded'))
    mailInvoice(id!)
    afterPayment(invoice)
  })
  response.writeHead(303, { Location: invoicePageUrl(id!) }).end()
}
