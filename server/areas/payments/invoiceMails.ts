import { businessName } from '@/both/people'
import { sendLetter } from '../../mails/letter'
import { db } from '../../store/store'
import { amountText } from './amountText'
import { clientOf, languageFor } from './cardInvoices'
import { sellerOf } from './seller'
import type { CardInvoice } from '../../store/serverTables'

/** Where a client pays what has not been paid yet. */
export const urlOf = (invoiceId: string) => `/express/invoices/${invoiceId}`

function partiesOf(invoice: CardInvoice) {
  const seller = sellerOf(invoice.account)
  const to = clientOf(invoice)?.personalData.email
  return seller && to ? { to, seller, language: languageFor(invoice) } : undefined
}

const FILE = { es: 'Ver la factura', en: 'See the invoice' }

/** The client gets the invoice of what was paid, or learns where to pay what the bank has refused. */
export function mailInvoice(id: string) {
  const invoice = db.CardInvoices.findOne(id)!
  const parties = partiesOf(invoice)
  if (!parties || !invoice.total) return
  const { to, language, seller } = parties
  const { number, sold, total, currency, status } = invoice
  const business = businessName(seller)
  const amount = amountText(total, currency, language)
  const [forWhat, of] = sold ? [` por «${sold.name}»`, ` for “${sold.name}”`] : ['', '']
  const path = `/invoices/${id}.pdf`
  const paid = {
    es: {
      subject: `Factura ${number} de ${business}`,
      title: `Has pagado ${amount}`,
      paragraphs: [`${business} ha cobrado ${amount}${forWhat}.`],
      button: { label: FILE.es, path },
    },
    en: {
      subject: `Invoice ${number} from ${business}`,
      title: `You have paid ${amount}`,
      paragraphs: [`${business} has charged ${amount}${of}.`],
      button: { label: FILE.en, path },
    },
  }
  const refused = {
    es: {
      subject: `No hemos podido cobrar la factura ${number} de ${business}`,
      title: 'Tu banco no ha autorizado el cobro',
      paragraphs: [`Quedan por pagar ${amount}${forWhat}. Puedes hacerlo con otra tarjeta.`],
      button: { label: 'Pagar la factura', path: urlOf(id) },
    },
    en: {
      subject: `We could not charge invoice ${number} from ${business}`,
      title: 'Your bank has refused the payment',
      paragraphs: [`${amount} are still to be paid${of}. You can use another card.`],
      button: { label: 'Pay the invoice', path: urlOf(id) },
    },
  }
  sendLetter(to, language, status === 'paid' ? paid : refused, seller)
}

/** The client learns what comes back, and the invoice says so. */
export function mailRefund(invoice: CardInvoice, cents: number) {
  const parties = partiesOf(invoice)
  if (!parties) return
  const { to, language, seller } = parties
  const business = businessName(seller)
  const amount = amountText(cents, invoice.currency, language)
  const path = `/invoices/${invoice._id}.pdf`
  sendLetter(
    to,
    language,
    {
      es: {
        subject: `${business} te devuelve ${amount}`,
        title: `Te devuelven ${amount}`,
        paragraphs: [
          `Es un reembolso de la factura ${invoice.number}. El dinero vuelve a la tarjeta con la que pagaste, normalmente en 5 a 10 días.`,
        ],
        button: { label: FILE.es, path },
      },
      en: {
        subject: `${business} refunds ${amount}`,
        title: `You get ${amount} back`,
        paragraphs: [
          `It is a refund of invoice ${invoice.number}. The money goes back to the card that you paid with, usually within 5 to 10 days.`,
        ],
        button: { label: FILE.en, path },
      },
    },
    seller,
  )
}
