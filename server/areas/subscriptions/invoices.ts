import type { IncomingMessage, ServerResponse } from 'node:http'
import { checkoutPath } from '@/both/checkoutLink'
import type { Client } from '@/both/contract/clients'
import { escapeMarkup } from '@/both/escapeMarkup'
import { refuse } from '../../connection/refuse'
import { sendServicePage } from '../../http/servicePages'
import { db, transaction } from '../../store/store'
import { written } from '../../texts'
import {
  amountText,
  languageFor,
  mailInvoice,
  openCardInvoice,
  payCardInvoice,
  payerOf,
  urlOf,
} from '../payments'
import { afterPayment } from './starting'
import type { CardInvoice } from '../../store/serverTables'

/** Where a client pays what has not been paid yet. */
export const openInvoiceUrl = (client: Pick<Client, 'subscriptionData'>) => {
  const invoice = openCardInvoice(client.subscriptionData.stripeSubscription)
  return invoice && urlOf(invoice._id)
}

/** The same, with what it is for. */
export const openInvoiceOf = ({ subscriptionData }: Pick<Client, 'subscriptionData'>) => {
  const invoice = openCardInvoice(subscriptionData.stripeSubscription)
  if (!invoice) return undefined
  const { _id, sold, total, currency } = invoice
  return { url: urlOf(_id), name: sold?.name ?? subscriptionData.plan_name ?? '', total, currency }
}

export const statusOfPayment = ({ _id, status }: CardInvoice) => {
  if (status !== 'open') return ''
  const last = db.CardCharges.findOne({ invoice: _id }, { sort: { createdAt: -1 } })
  return last?.status === 'pending' ? 'processing' : 'declined'
}

const invoiceOf = (id: string) =>
  db.CardInvoices.findOne(id) ?? refuse('notFound', 'There is no such invoice')

/** Where the plan of an invoice can be taken, which nobody can pay any more. */
function pathToPlan({ plan = '' }: CardInvoice) {
  const { owner = '' } = db.SubscriptionPlans.findOne({ _id: plan, removed: false }) ?? {}
  const { subdomain } = db.Professionals.findOne(owner)?.personalData ?? {}
  return subdomain && checkoutPath(subdomain, { product: plan })
}

/** Stands in for the card provider's page of an invoice, where whoever has its address can pay it. */
export function sendHostedInvoice(request: IncomingMessage, response: ServerResponse, [id]: string[]) {
  const invoice = invoiceOf(id!)
  const { number, total, currency, status } = invoice
  const language = languageFor(invoice)
  const words = written('payments.invoicePage')[language]
  const amount = escapeMarkup(amountText(total, currency, language))
  const again = pathToPlan(invoice)
  const states = {
    open: '',
    paid: `<p>${words.paid}</p><a href="/invoices/${escapeMarkup(id!)}.pdf">${words.see}</a>`,
    void: `<p>${words.void}</p>${again ? `<a href="${escapeMarkup(again)}">${words.again}</a>` : ''}`,
  }
  return sendServicePage(
    request,
    response,
    words.invoice,
    `<h1>${words.invoice} ${escapeMarkup(number)}</h1>
    <p>${escapeMarkup(payerOf(invoice).name)}</p><dl><dt>${words.amount}</dt><dd>${amount}</dd></dl>${states[status]}
    ${status === 'open' ? `<form method="post" action="${urlOf(id!)}"><button>${words.pay} ${amount}</button></form>` : ''}
    <a href="/mas">${words.back}</a>`,
    language,
  )
}

export function payHostedInvoice(_: IncomingMessage, response: ServerResponse, [id]: string[]) {
  transaction(() => {
    const invoice = invoiceOf(id!)
    // Whoever presses twice pays once.
    if (invoice.status !== 'open') return
    payCardInvoice(id!)
    mailInvoice(id!)
    afterPayment(invoice)
  })
  response.writeHead(303, { Location: urlOf(id!) }).end()
}
