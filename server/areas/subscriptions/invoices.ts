import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Client } from '@/both/contract/clients'
import { escapeMarkup } from '@/both/escapeMarkup'
import { refuse } from '../../connection/refuse'
import { sendServicePage } from '../../http/servicePages'
import { db, transaction } from '../../store/store'
import { amountText, mailInvoice, openCardInvoice, payCardInvoice, payerOf, urlOf } from '../payments'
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

/** Stands in for the card provider's page of an invoice, where whoever has its address can pay it. */
export function sendHostedInvoice(request: IncomingMessage, response: ServerResponse, [id]: string[]) {
  const invoice = invoiceOf(id!)
  const { number, total, currency, status } = invoice
  const amount = escapeMarkup(amountText(total, currency))
  const states = {
    open: '',
    paid: `<p>Esta factura está pagada.</p><a href="/invoices/${escapeMarkup(id!)}.pdf">Ver la factura</a>`,
    void: '<p>Esta factura está anulada.</p>',
  }
  return sendServicePage(
    request,
    response,
    'Factura',
    `<h1>Factura ${escapeMarkup(number)}</h1>
    <p>${escapeMarkup(payerOf(invoice).name)}</p><dl><dt>Importe</dt><dd>${amount}</dd></dl>${states[status]}
    ${status === 'open' ? `<form method="post" action="${urlOf(id!)}"><button>Pagar ${amount}</button></form>` : ''}
    <a href="/mas">Volver a la app</a>`,
  )
}

export function payHostedInvoice(_: IncomingMessage, response: ServerResponse, [id]: string[]) {
  transaction(() => {
    const { status, subscription, plan } = invoiceOf(id!)
    // Whoever presses twice pays once.
    if (status !== 'open') return
    payCardInvoice(id!)
    mailInvoice(id!)
    if (subscription) afterPayment(subscription, plan)
  })
  response.writeHead(303, { Location: urlOf(id!) }).end()
}
