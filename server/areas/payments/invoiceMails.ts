import type { Language } from '@/both/contract/core'
import { datesIn } from '@/both/dateForms'
import { businessName, languageOf } from '@/both/people'
import { sendLetter } from '../../mails/letter'
import { spokenOf } from '../../mails/reader'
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

interface Until {
  end: Date
  zone?: string
}
const dayText = ({ end, zone = 'UTC' }: Until, language: Language) => datesIn(language, zone).shortDay(end)

/**
 * The client gets the invoice of what was paid, or learns where to pay what the bank has refused, and until when: a
 * renewal to the end of a day, a first payment within 24 hours.
 */
export function mailInvoice(id: string, until?: Until) {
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
      paragraphs: [
        `Quedan por pagar ${amount}${forWhat}. Puedes hacerlo con otra tarjeta ${until ? `hasta el ${dayText(until, 'es')}` : 'en las próximas 24 horas'}.`,
      ],
      button: { label: 'Pagar la factura', path: urlOf(id) },
    },
    en: {
      subject: `We could not charge invoice ${number} from ${business}`,
      title: 'Your bank has refused the payment',
      paragraphs: [
        `You still have to pay ${amount}${of}. You can use another card ${until ? `until ${dayText(until, 'en')}` : 'within the next 24 hours'}.`,
      ],
      button: { label: 'Pay the invoice', path: urlOf(id) },
    },
  }
  sendLetter(to, language, status === 'paid' ? paid : refused, seller)
}

/** Both sides learn that a plan has ended because its renewal was not paid. */
export function mailUnpaidEnd(id: string) {
  const invoice = db.CardInvoices.findOne(id)!
  const parties = partiesOf(invoice)
  const { number, sold, total, currency } = invoice
  const [amount, amountIn] = [amountText(total, currency, 'es'), amountText(total, currency, 'en')]
  const [plan, planIn] = sold ? [`«${sold.name}»`, `“${sold.name}”`] : ['Tu plan', 'Your plan']
  if (parties)
    sendLetter(
      parties.to,
      parties.language,
      {
        es: {
          subject: `${plan} ha terminado`,
          title: `${plan} ha terminado`,
          paragraphs: [`La factura ${number} sigue sin pagar. Todavía puedes pagar ${amount} aquí.`],
          button: { label: 'Pagar la factura', path: urlOf(id) },
        },
        en: {
          subject: `${planIn} has ended`,
          title: `${planIn} has ended`,
          paragraphs: [`Invoice ${number} has not been paid. You can still pay ${amountIn} here.`],
          button: { label: 'Pay the invoice', path: urlOf(id) },
        },
      },
      parties.seller,
    )
  tellSeller(invoice, client => ({
    es: {
      title: `El plan de ${client.es} ha terminado`,
      text: `La factura ${number}, de ${amount}, no se ha pagado a tiempo. En su ficha puedes copiar el enlace para pagarla, o anularla.`,
    },
    en: {
      title: `${client.en}’s plan has ended`,
      text: `Invoice ${number} of ${amountIn} was not paid in time. In the record you can copy the link to pay it, or void it.`,
    },
  }))
}

/** The trainer learns of a renewal that the bank has refused as long as there is time to talk about it. */
export function mailRefusedRenewal(id: string, until: Until) {
  const invoice = db.CardInvoices.findOne(id)!
  const { total, currency } = invoice
  tellSeller(invoice, client => ({
    es: {
      title: `No se ha podido cobrar el plan de ${client.es}`,
      text: `El banco no ha autorizado el cobro de ${amountText(total, currency, 'es')}. ${client.es} puede pagar con otra tarjeta hasta el ${dayText(until, 'es')}; si no, su plan termina. En su ficha puedes copiar el enlace para pagar.`,
    },
    en: {
      title: `${client.en}’s plan could not be charged`,
      text: `The bank has refused the payment of ${amountText(total, currency, 'en')}. ${client.en} can use another card until ${dayText(until, 'en')}; after that, the plan ends. In the record you can copy the link to pay.`,
    },
  }))
}

function tellSeller(
  invoice: CardInvoice,
  wordsFor: (client: Record<Language, string>) => Record<Language, { title: string; text: string }>,
) {
  const seller = sellerOf(invoice.account)
  const client = clientOf(invoice)
  if (!seller?.personalData?.email || !client) return
  const words = wordsFor(spokenOf(client))
  const path = `/clientes/${client._id}/informacion`
  const letter = ({ title, text }: (typeof words)[Language], label: string) => ({
    ...{ subject: title, title, paragraphs: [text] },
    button: { label, path },
  })
  sendLetter(seller.personalData.email, languageOf(seller), {
    es: letter(words.es, 'Ver su ficha'),
    en: letter(words.en, 'See the record'),
  })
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
