import type { IncomingMessage, ServerResponse } from 'node:http'
import { refuse } from '../../connection/refuse'
import { sendContent, typeOf } from '../../http/content'
import { db } from '../../store/store'
import { pdfOf } from '../../pdf'
import { zoneOf } from '../../timeZones'
import { amountText } from './amountText'
import type { CardInvoice } from './cardInvoices'

const linesOf = ({ account, number, createdAt, total, currency, creditNotes }: CardInvoice) => {
  const timeZone = zoneOf(db.Professionals.findOne({ 'paymentsData.stripe_user_id': account })?.userId)
  const day = (date: Date) => date.toLocaleDateString('es', { timeZone })
  const money = (cents: number) => amountText(cents, currency)
  return [
    `Factura ${number}`,
    `Fecha: ${day(createdAt)}`,
    `Total: ${money(total)}`,
    ...creditNotes.map(note => `Reembolso del ${day(note.createdAt)}: ${money(note.amount)}`),
  ]
}

/** Whoever has the address may read the invoice, as at the card provider. */
export function sendInvoice(request: IncomingMessage, response: ServerResponse, [id]: string[]) {
  const invoice = db.CardInvoices.findOne(id!) ?? refuse('notFound', 'There is no such invoice')
  response.setHeader('Content-Disposition', `inline; filename="${invoice.number}.pdf"`)
  return sendContent(request, response, pdfOf(linesOf(invoice)), { type: typeOf('invoice.pdf') })
}
