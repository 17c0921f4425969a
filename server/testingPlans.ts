/**
 * Helpers for tests of plans, vouchers and payments. All clients and plans belong to the owner of the sample business.
 */
import type { Plan } from '@/both/contract/products'
import { now, setNow } from './time/clock'
import { CARD_ACCOUNT, PROFESSIONAL } from './demo/core'
import { runDueWork } from './work/dueWork'
import { db, transaction } from './store/store'
import { startSubscription } from './areas/subscriptions'

export const at = (moment: string) => {
  setNow(new Date(moment))
  runDueWork()
}

export const addPlan = (fields: Partial<Plan> = {}) =>
  transaction(() =>
    db.SubscriptionPlans.insert({
      name: 'Oro',
      price: 50,
      frecuency: '1',
      currency: 'eur',
      trialPeriod: false,
      automations: [],
      owner: PROFESSIONAL,
      removed: false,
      updatedAt: now(),
      ...fields,
    }),
  )
export const addGuest = () =>
  transaction(() =>
    db.Clients.insert({
      personalData: { name: 'Nora' },
      subscriptionData: { professionalId: PROFESSIONAL, status: 'activeGuest', plan_name: 'Invitado' },
    }),
  )
/**
 * Records a visit from this time zone. The server then uses this time zone for the user, until a visit from another
 * time zone.
 */
const recordVisit = (userId: string, timeZone: string) =>
  db.Activity.insert({ userId, timeZone, date: now() } as never)
export const addClientIn = (timeZone: string) =>
  transaction(() => {
    const id = addGuest()
    db.Clients.change(id, client => {
      client.userId = `user ${id}`
      client.personalData.email = `${id}@example.com`
    })
    recordVisit(`user ${id}`, timeZone)
    return id
  })
export const moveTrainerTo = (timeZone: string) =>
  transaction(() => recordVisit(db.Professionals.findOne(PROFESSIONAL)!.userId!, timeZone))
export const breakCard = (id: string) =>
  transaction(() =>
    db.CardSubscriptions.change(dataOf(id).stripeSubscription!, draft => (draft.card = 'failed')),
  )

export const dataOf = (id: string) => db.Clients.findOne(id)!.subscriptionData
export const buy = (clientId: string, planId: string, how: { card?: 'failed'; coupon?: string } = {}) =>
  transaction(() => startSubscription({ clientId, planId, card: 'succeeded', ...how }))
export const invoicesOf = (id: string) =>
  db.CardInvoices.find({ customer: dataOf(id).stripeCustomer }, { sort: { createdAt: 1, number: 1 } }).map(
    ({ total, status }) => `${total} ${status}`,
  )
export const addCoupon = (code: string, terms: object) =>
  transaction(() =>
    db.CardCoupons.insert({
      account: CARD_ACCOUNT,
      code,
      duration: 'once',
      times_redeemed: 0,
      createdAt: now(),
      ...terms,
    }),
  )
