import { businessName } from '@/both/people'
import { getsMail, letter, sendLetter, writeToOwner } from '../../mails/letter'
import { isUnconfirmedAddress } from '../../mails/outbox'
import { recordOf, nameForTeam } from '../../mails/recipients'
import { db, type ChangeOf } from '../../store/store'
import { dateInText, type ServerValues } from '../../texts'
import { amountInText } from './amountText'
import { clientOf, languageFor, nextChargeOf, refundedAmount } from './cardInvoices'
import { zoneOfPlan } from './paymentDays'
import { sellerOf } from './seller'
import type { CardInvoice } from '../../store/serverTables'

/** Returns the address of the page where a client pays an invoice. */
export const invoicePageUrl = (invoiceId: string) => `/express/invoices/${invoiceId}`
const pdfUrl = (invoiceId: string) => `/invoices/${invoiceId}.pdf`

function partiesOf(invoice: CardInvoice) {
  const seller = sellerOf(invoice.account)
  const to = clientOf(invoice)?.personalData.email
  return seller && to ? { to, seller, language: languageFor(invoice) } : undefined
}

interface Until {
  end: Date
  zone?: string
}
const dayOf = ({ end, zone = 'UTC' }: Until) => dateInText(end, zone)

/**
 * Mails the client a paid invoice or, if the payment was refused, a link for paying it. `until`: the last day to pay a
 * refused renewal. Undefined for a first payment, which must be made within 24 hours. Clients who have not confirmed
 * their email get this mail when they do (see `mailWaitingInvoices`), except for refused renewals.
 */
export function mailInvoice(id: string, until?: Until) {
  const invoice = db.CardInvoices.findOne(id)!
  const parties = partiesOf(invoice)
  const { number, sold, total, status, paidDay } = invoice
  if (!parties || !total || status === 'void') return
  const { to, language, seller } = parties
  if (!until && isUnconfirmedAddress(to))
    return void db.CardInvoices.change(id, draft => (draft.isMailWaiting = true))
  const values = {
    number,
    business: businessName(seller),
    amount: amountInText(total, invoice.currency),
    product: sold?.name,
    until: until && dayOf(until),
  }
  const letters =
    status === 'paid'
      ? letter('payments.paid', { ...values, day: dateInText(paidDay) }, pdfUrl(id))
      : letter('payments.refused', values, invoicePageUrl(id))
  sendLetter(to, language, letters, seller)
}

/**
 * Mails clients who have just confirmed their email the invoices that have waited for this, and their refunds. The
 * clients may have paid refused invoices since.
 */
export function mailWaitingInvoices(changes: readonly ChangeOf<'Users'>[]) {
  for (const { before, after } of changes) {
    if (!before?.unconfirmed || !after || after.unconfirmed) continue
    const customer = db.Clients.findOne({ userId: after._id })?.subscriptionData.stripeCustomer
    if (!customer) continue
    for (const { _id } of db.CardInvoices.find({ customer, isMailWaiting: true })) {
      db.CardInvoices.change(_id, draft => void delete draft.isMailWaiting)
      mailInvoice(_id)
      const invoice = db.CardInvoices.findOne(_id)!
      if (invoice.creditNotes.length) mailRefund(invoice, refundedAmount(invoice))
    }
  }
}

const valuesOf = (invoice: CardInvoice) => {
  const { number, sold, total } = invoice
  return { number, plan: sold?.name, amount: amountInText(total, invoice.currency) }
}

/**
 * Tells client and trainer that a plan has ended because its renewal was not paid. `days`: for how many days the plan
 * continues if the client still pays the invoice.
 */
export function mailUnpaidEnd(id: string, days: number, isRenewed: boolean) {
  const invoice = db.CardInvoices.findOne(id)!
  const parties = partiesOf(invoice)
  const isContinued = days > 0
  const values = {
    ...valuesOf(invoice),
    days,
    isRenewed: isContinued && isRenewed,
    isLast: isContinued && !isRenewed,
  }
  if (parties)
    sendLetter(
      parties.to,
      parties.language,
      letter('payments.ended', values, invoicePageUrl(id)),
      parties.seller,
    )
  mailSeller(invoice, 'payments.endedOfClient', values)
}

/**
 * Tells the trainer that the bank has refused a renewal, so that the trainer can talk to the client before the plan
 * ends.
 */
export function mailRefusedRenewal(id: string, until: Until) {
  const invoice = db.CardInvoices.findOne(id)!
  const values = { amount: amountInText(invoice.total, invoice.currency), until: dayOf(until) }
  mailSeller(invoice, 'payments.refusedOfClient', values)
}

/** Tells the trainer that an invoice was paid after the plan had ended, and until when the plan continues now. */
export function mailLatePayment(id: string, period?: { until: Date; zone?: string; isRenewed: boolean }) {
  const invoice = db.CardInvoices.findOne(id)!
  const until = period && dayOf({ end: period.until, zone: period.zone })
  const values = { until, isRenewed: period?.isRenewed, isLast: period && !period.isRenewed }
  mailSeller(invoice, 'payments.paidLate', { ...valuesOf(invoice), ...values })
}

function mailSeller(
  invoice: CardInvoice,
  news: 'payments.endedOfClient' | 'payments.refusedOfClient' | 'payments.paidLate',
  values: ServerValues,
) {
  const client = clientOf(invoice)
  if (!client) return
  const aboutClient = { client: nameForTeam(client), isUntold: !getsMail(client) }
  const letters = letter(news, { ...values, ...aboutClient }, recordOf(client))
  writeToOwner(sellerOf(invoice.account), letters)
}

/**
 * Tells the client which amount is refunded, and when the next payment for the plan is. If the mail with the invoice is
 * waiting, this mail comes after it.
 */
export function mailRefund(invoice: CardInvoice, cents: number) {
  const parties = partiesOf(invoice)
  if (!parties || invoice.isMailWaiting) return
  const { to, language, seller } = parties
  const { _id, number } = invoice
  const nextCharge = nextChargeOf(invoice)
  const values = {
    number,
    business: businessName(seller),
    amount: amountInText(cents, invoice.currency),
    next: nextCharge instanceof Date ? dateInText(nextCharge, zoneOfPlan(clientOf(invoice)!)) : undefined,
  }
  sendLetter(to, language, letter('payments.refund', values, pdfUrl(_id)), seller)
}
