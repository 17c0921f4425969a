import type { Addon, Coupon } from '@/both/contract/products'
import { inCents, applyDiscount } from '@/both/planCharges'
import { amountOf } from '@/both/products'
import type { SignUpAnswers } from '@/both/signUp'
import { randomId } from '@/both/ids'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'
import { normalEmail } from '../accounts'
import { announcePurchase, runAutomations } from '../clients'
import {
  accountToPay,
  buyerWith,
  buyOnce,
  mailInvoice,
  paymentDay,
  refuseHigherPrice,
  takeCardPayment,
} from '../payments'
import { usableCoupon } from '../products'
import { signUpClient } from '../sign-up'
import { openInvoiceOf, unarchiveClient, startSubscription } from '../subscriptions'
import { refuseEndedVoucher } from '../vouchers'

export const methods = defineMethods({
  checkStripePromoCode: (_caller, code, account) => usableCoupon(account, code),
  async createSubscriptionIntent(caller, { _id: planId }, professionalId, answers, card, coupon, shown) {
    const enrolBuyer = await buyerOf(caller, professionalId, answers)
    return () =>
      buyOnce(accountToPay(professionalId), card, outcome => {
        const clientId = enrolBuyer()
        const purchase = { clientId, planId, card: outcome, coupon: coupon ?? undefined, shown }
        const status = startSubscription(purchase)
        return { clientId, status }
      })
  },
  async createInvoiceAddonIntent(caller, { _id }, professionalId, card, coupon, price, answers) {
    const becomeClient = await buyerOf(caller, professionalId, answers)
    return () => {
      const account = accountToPay(professionalId)
      const addon = db.Addons.findOne({ _id, professionalId, removed: { $ne: true } }) ?? refuse('notFound')
      return buyOnce(account, card, outcome => {
        const discount = coupon ? couponFor(account, coupon.id, addon) : undefined
        const cents = applyDiscount(inCents(addon.price), discount)
        refuseHigherPrice(cents, price ? inCents(price) : undefined)
        // A failed payment creates no debt: the buyer can try another card, or leave.
        if (outcome !== 'succeeded' && cents) return { status: 'void' }
        const clientId = becomeClient()
        sell(clientId, account, addon, discount)
        return { clientId, status: 'paid' }
      })
    }
  },
  openInvoiceOfPurchase({ client }, professionalId, card) {
    const clientId = client?._id ?? (card && buyerWith(accountToPay(professionalId), card))
    const buyer = clientId ? db.Clients.findOne(clientId) : undefined
    return buyer && openInvoiceOf(buyer)
  },
  updateStatusPaymentLeads(_caller, { _email, result }) {
    for (const { _id } of db.Leads.find({ email: normalEmail(_email), type: 'underpayment' }))
      db.Leads.change(_id, lead => Object.assign(lead, { paymentError: result.error.message }))
  },
})

/**
 * Resolves to a function that returns the id of the client who buys. If the buyer is a visitor, that function first
 * creates the client, so call it inside the transaction of the purchase. Trainers who try their own link are treated
 * as visitors.
 */
async function buyerOf(caller: Caller, professionalId: string, answers?: SignUpAnswers | null) {
  const { client, userId } = caller
  if (client?.subscriptionData.professionalId === professionalId) return () => client._id
  if (client || (userId && !answers)) return refuse('notYourTrainer')
  if (!answers) return refuse('signUpFirst')
  return signUpClient(answers, professionalId, caller.connection.network)
}

function couponFor(account: string, code: string, { currency }: Addon) {
  const coupon = usableCoupon(account, code, currency)
  // An add-on is paid once, so coupons for several months are refused.
  return coupon.duration === 'repeating' ? refuse('couponForPlans') : coupon
}

/** Takes the payment for an add-on, and gives the client everything that comes with it. */
function sell(clientId: string, account: string, addon: Addon, coupon?: Coupon) {
  const { _id, name, description, currency } = addon
  const { stripeCustomer: customer = `cus_${randomId()}` } = db.Clients.findOne(clientId)!.subscriptionData
  refuseEndedVoucher(addon, db.Clients.findOne(clientId))
  const amount = applyDiscount(inCents(addon.price), coupon)
  const discounted = coupon && { newPrice: amount / 100, coupon: { id: coupon.id } }
  const createdAt = now()
  const bought = {
    _id,
    name,
    description,
    price: amountOf(addon),
    ...discounted,
    currency,
    createdAt,
    day: paymentDay({ account }, createdAt),
  }
  db.Clients.change(clientId, ({ subscriptionData }) => void (subscriptionData.stripeCustomer = customer))
  const payment = { account, customer, amount, currency, product: addon, coupon: coupon?.id }
  const invoice = takeCardPayment({ ...payment, description: 'Payment for Invoice' })
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData.purchasedAddons = [{ ...bought, invoice }, ...(subscriptionData.purchasedAddons ?? [])]
    subscriptionData.unreadPurchases = true
  })
  unarchiveClient(clientId)
  mailInvoice(invoice)
  giveContent(clientId, addon, invoice)
  announcePurchase(db.Clients.findOne(clientId)!, name, 'product')
}

/**
 * Runs the automations of an add-on, and stores which programs the client got by them. Clients are not archived during
 * these programs, unless the add-on itself has planned it.
 */
function giveContent(clientId: string, { _id: productId, automations = [] }: Addon, invoice: string) {
  const { programs: before = [] } = db.Clients.findOne(clientId)!
  runAutomations(clientId, automations, { productId, invoice, bought: 'addon' })
  if (automations.some(({ type }) => type === 'archiveClient')) return
  db.Clients.change(clientId, ({ programs = [], subscriptionData }) => {
    const idsBefore = before.map(({ idClientProgram }) => idClientProgram)
    const ids = programs.map(({ idClientProgram }) => idClientProgram)
    subscriptionData.purchasedAddons![0]!.programs = ids.filter(id => !idsBefore.includes(id))
  })
}
