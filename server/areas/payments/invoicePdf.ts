import type { IncomingMessage, ServerResponse } from 'node:http'
import { businessName } from '@/both/people'
import { refuse } from '../../connection/refuse'
import { sendContent, typeOf } from '../../http/content'
import { db } from '../../store/store'
import { pdfOf } from './pdf'
import { zoneOf } from '../../time/timeZones'
import { amountText } from './amountText'
import { payerOf } from './cardInvoices'
import { sellerOf } from './seller'
import type { CardInvoice } from '../../store/serverTables'

const STATES = { open: 'Pendiente de pago', paid: 'Pagada', void: 'Anulada' }

/** What the price holds of tax makes the total with what it is reckoned on. */
function taxLines({ sold, total }: CardInvoice, money: (cents: number) => string) {
  if (!sold?.tax) return []
  const { name, percentage } = sold.tax
  const base = Math.round(total / (1 + percentage / 100))
  return [`Base imponible: ${money(base)}`, `${name}: ${money(total - base)}`]
}

function linesOf(invoice: CardInvoice) {
  const { account, number, createdAt, total, currency, creditNotes, sold, status } = invoice
  const seller = sellerOf(account)
  const payer = payerOf(invoice)
  const timeZone = zoneOf(seller?.userId)
  const day = (date: Date) => date.toLocaleDateString('es', { timeZone })
  const money = (cents: number) => amountText(cents, currency)
  return [
    `Factura ${number}`,
    `Fecha: ${day(createdAt)}`,
    ...(seller ? [`De: ${businessName(seller)}`] : []),
    ...(payer.name ? [`Para: ${payer.name}`] : []),
    ...(sold ? [`Concepto: ${sold.name}`] : []),
    ...taxLines(invoice, money),
    `Total: ${money(total)}`,
    STATES[status],
    ...creditNotes.map(note => `Reembolso del ${day(note.createdAt)}: ${money(note.amount)}`),
  ]
}

/** Whoever has the address may read the invoice, as at the card provider. */
export function sendInvoice(request: IncomingMessage, response: ServerResponse, [id]: string[]) {
  const invoice = db.CardInvoices.findOne(id!) ?? refuse('notFound', 'There is no such invoice')
  response.setHeader('Content-Disposition', `inline; filename="${invoice.number}.pdf"`)
  return sendContent(request, response, pdfOf(linesOf(invoice)), { type: typeOf('invoice.pdf') })
}
