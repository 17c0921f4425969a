import type { IncomingMessage, ServerResponse } from 'node:http'
import { datesIn } from '@/both/dateForms'
import { businessName } from '@/both/people'
import { refuse } from '../../rights/refuse'
import { sendContent, typeOf } from '../../http/content'
import { db } from '../../store/store'
import { serverText } from '../../texts'
import { pdfOf } from './pdf'
import { amountText } from './amountText'
import { languageFor, payerOf } from './cardInvoices'
import { sellerOf } from './seller'
import type { CardInvoice } from '../../store/serverTables'

/** Splits the total into the net amount and the tax, so that the two always add up to the total. */
function taxLines({ sold, total }: CardInvoice, base: string, money: (cents: number) => string) {
  if (!sold?.tax) return []
  const { name, percentage } = sold.tax
  const cents = Math.round(total / (1 + percentage / 100))
  return [`${base}: ${money(cents)}`, `${name}: ${money(total - cents)}`]
}

function linesOf(invoice: CardInvoice) {
  const { account, number, day, total, currency, creditNotes, sold, status } = invoice
  const seller = sellerOf(account)
  const payer = payerOf(invoice)
  const language = languageFor(invoice)
  const { shortDay } = datesIn(language)
  const words = serverText('payments.invoice')[language]
  const money = (cents: number) => amountText(cents, currency, language)
  return [
    `${words.invoice} ${number}`,
    `${words.date}: ${shortDay(day)}`,
    ...(seller ? [`${words.from}: ${businessName(seller)}`] : []),
    ...(payer.name ? [`${words.to}: ${payer.name}`] : []),
    ...(sold ? [`${words.what}: ${sold.name}`] : []),
    ...taxLines(invoice, words.base, money),
    `Total: ${money(total)}`,
    words[status],
    ...creditNotes.map(note => {
      const values = { day: shortDay(note.day), amount: money(note.amount) }
      return serverText('payments.refundLine', values)[language]
    }),
  ]
}

/** Sends an invoice as a PDF file. Everybody who knows the address can read it, as with a real card provider. */
export function sendInvoice(request: IncomingMessage, response: ServerResponse, [id]: string[]) {
  const invoice = db.CardInvoices.findOne(id!) ?? refuse('notFound')
  response.setHeader('Content-Disposition', `inline; filename="${invoice.number}.pdf"`)
  return sendContent(request, response, pdfOf(linesOf(invoice)), { type: typeOf('invoice.pdf') })
}
