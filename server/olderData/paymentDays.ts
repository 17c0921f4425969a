import { storedDay } from '@/both/days'
import { moveFirstPayments } from '../areas/clients'
import { asPayer, paymentDay, refundedAmount, zoneOfPlan } from '../areas/payments'
import { db } from '../store/store'
import { dayIn, zoneOf } from '../time/timeZones'

function addPaymentDays() {
  /**
   * The days of invoices, by account and time. Charges and movements have the same time as the invoice to which they
   * belong.
   */
  const known = new Map<string, string>()
  const keyOf = (account: string, moment: Date) => `${account} ${+moment}`
  for (const invoice of db.CardInvoices.find({ day: null })) {
    const dayOf = (moment: Date) => {
      const key = keyOf(invoice.account, moment)
      const day = known.get(key) ?? paymentDay(invoice, moment)
      known.set(key, day)
      return day
    }
    db.CardInvoices.change(invoice._id, draft => {
      draft.day = dayOf(draft.createdAt)
      if (draft.paidAt) draft.paidDay = dayOf(draft.paidAt)
      for (const note of draft.creditNotes) note.day = dayOf(note.createdAt)
    })
  }
  for (const table of [db.CardCharges, db.CardMovements] as (typeof db.CardCharges)[])
    for (const { _id, account, createdAt } of table.find({ day: null })) {
      const day = known.get(keyOf(account, createdAt)) ?? paymentDay({ account }, createdAt)
      table.change(_id, draft => (draft.day = day))
    }
  for (const payout of db.CardPayouts.find({ day: null })) {
    const [day, arrivalDay] = [payout.createdAt, payout.arrivesAt].map(moment => paymentDay(payout, moment))
    db.CardPayouts.change(payout._id, draft => void Object.assign(draft, { day, arrivalDay }))
  }
}

function addCareDays() {
  for (const { _id, clientId, from, until } of db.CareTimes.find()) {
    const client = db.Clients.findOne(clientId)
    const dayOf = (known?: string | Date) =>
      known instanceof Date ? dayIn(client ? zoneOfPlan(client) : zoneOf(), known) : known
    db.CareTimes.change(_id, draft => void Object.assign(draft, { from: dayOf(from), until: dayOf(until) }))
  }
}

const HOUR = 3_600_000
/**
 * Changes the date of receipts to noon UTC of the same day. Earlier versions of the application stored noon in the
 * user's time zone, which can be on the previous day in UTC. In Auckland in summer, for example, noon is 23:00 UTC.
 */
function correctReceiptDates() {
  for (const { _id, clientId, date } of db.Receipts.find({ payer: null })) {
    const client = db.Clients.findOne(clientId)
    db.Receipts.change(_id, draft => {
      draft.date = new Date(`${storedDay(new Date(+date + HOUR))}T12:00Z`)
      if (client) draft.payer = asPayer(client)
    })
  }
}

/**
 * Adds the day and the invoice to purchases in clients' documents, and marks refunded ones. Earlier versions of the
 * application calculated the day in the time zone of the user who looked at the purchase, so it could differ from the
 * day of the invoice.
 */
export function completePurchases() {
  const AT_ONCE = 1000
  for (const { _id, subscriptionData } of db.Clients.find()) {
    const { purchasedAddons, stripeCustomer: customer, professionalId } = subscriptionData
    if (!purchasedAddons?.length) continue
    const invoices = customer ? db.CardInvoices.find({ customer }) : []
    const zone = zoneOf(db.Professionals.findOne(professionalId)?.userId)
    db.Clients.change(_id, draft => {
      for (const addon of draft.subscriptionData.purchasedAddons!) {
        const invoice = invoices.find(({ createdAt }) => Math.abs(+createdAt - +addon.createdAt) < AT_ONCE)
        addon.day ??= invoice?.day ?? dayIn(zone, addon.createdAt)
        addon.invoice ??= invoice?._id
        if (invoice?.total && refundedAmount(invoice) >= invoice.total) addon.isPaidBack = true
      }
    })
  }
}

/**
 * Adds the day to payments, to receipts, and to the periods in which team members looked after clients (`CareTimes`).
 * Earlier versions of the application calculated the day from the latest time zone of the owner, so it could change.
 */
export function addDaysOfMoneyAndCare() {
  addPaymentDays()
  addCareDays()
  correctReceiptDates()
}

/**
 * Counts first payments for the team members to whom the clients were assigned soon afterwards. In earlier versions of
 * the application, these payments counted for nobody.
 */
export function moveFormerFirstPayments() {
  for (const { clientId, from } of db.CareTimes.find({ from: { $ne: null } }, { sort: { from: 1 } })) {
    const client = db.Clients.findOne(clientId)
    if (client) moveFirstPayments(client, from!)
  }
}
