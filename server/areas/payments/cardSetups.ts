/**
 * A purchase by card has three steps: `createPaymentIntent` prepares the card entry, the page confirms the card, and
 * the method that sells something calls `buyOnce`. If the page does not get the response of that method, it calls
 * `settlePurchase`. This method returns the status of the purchase. If nothing was bought, it deletes the card entry,
 * so that nothing can be bought with it later. `CardSetups` has one document for each card entry, which is deleted
 * after a day.
 */
import type { CardResult } from '@/both/contract/cards'
import type { TestCard } from '@/both/testCards'
import { randomId } from '@/both/ids'
import { now } from '../../time/clock'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { nextNight, repeatWork } from '../../work/dueWork'
import { settings } from '../../settings'
import { db } from '../../store/store'
import type { CardCharge, Purchase } from '../../store/serverTables'
import { hashOf } from '../../rights/signIns'

const HOUR = 3_600_000

export const methods = defineMethods({
  createPaymentIntent(_caller, account) {
    if (!db.Professionals.findOne({ 'paymentsData.stripe_user_id': account })) return refuse('noCardAccount')
    const client_secret = randomId()
    const _id = `seti_${randomId()}`
    db.CardSetups.insert({ _id, account, secret: hashOf(client_secret), createdAt: now() })
    return { client_secret }
  },
  confirmTestCard(_caller, { client_secret, card }) {
    const setup = db.CardSetups.findOne({ secret: hashOf(client_secret), purchase: null })
    if (!setup || settings.stripe) return refuse('paymentEnded')
    const outcome = OUTCOMES[card] ?? refuse('cardRefused')
    db.CardSetups.change(setup._id, draft => (draft.outcome = outcome))
    return { setupIntent: { id: setup._id } }
  },
  settlePurchase(_caller, { setupIntent }) {
    const { purchase } = db.CardSetups.findOne(setupIntent.id) ?? {}
    if (!purchase) db.CardSetups.remove(setupIntent.id)
    return purchase?.status
  },
})

const OUTCOMES: { readonly [card in TestCard]?: CardCharge['status'] } = {
  succeeds: 'succeeded',
  staysUnpaid: 'failed',
}

repeatWork('forgetCardSetups', nextNight, () => {
  const before = new Date(+now() - 24 * HOUR)
  for (const { _id } of db.CardSetups.find({ createdAt: { $lt: before } })) db.CardSetups.remove(_id)
})

const setupOf = (account: string, { setupIntent }: CardResult) =>
  db.CardSetups.findOne({ _id: setupIntent.id, account })

/**
 * Calls `buy` with the result of the entered card, and returns the status of the purchase. If something was already
 * bought with this card entry, only returns the status of that purchase. Call it inside a transaction.
 */
export function buyOnce(account: string, card: CardResult, buy: (outcome: CardCharge['status']) => Purchase) {
  const setup = setupOf(account, card)
  if (!setup?.outcome) return refuse('paymentEnded')
  const purchase = setup.purchase ?? buy(setup.outcome)
  db.CardSetups.change(setup._id, draft => (draft.purchase = purchase))
  return purchase.status
}

/** Returns the id of the client who has bought something with this card entry. */
export const buyerWith = (account: string, card: CardResult) => setupOf(account, card)?.purchase?.clientId
