import type { CardResult } from '@/both/contract/cards'
import type { TestCard } from '@/both/testCards'
import { randomId } from '@/both/ids'
import { now } from '../../clock'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { settings } from '../../settings'
import { db } from '../../store/store'
import { hashOf } from '../accounts'
import type { CardCharge } from './ledger'

/** A payment that a buyer has begun, as the card provider's double keeps it. */
export interface CardSetup {
  _id: string
  account: string
  /** The hash of what lets the buyer's page hand over a card. */
  secret: string
  createdAt: Date
  /** What happens when money is taken from the card. */
  outcome?: CardCharge['status']
  /** What the buyer was told: whoever presses twice buys once. */
  answer?: string
}

const HOUR = 3_600_000

export const methods = defineMethods({
  createPaymentIntent(_caller, account) {
    if (!db.Professionals.findOne({ 'paymentsData.stripe_user_id': account }))
      return refuse('noCardAccount', 'Este profesional todavía no cobra con tarjeta.')
    forgetAbandoned()
    const client_secret = randomId()
    const _id = `seti_${randomId()}`
    db.CardSetups.insert({ _id, account, secret: hashOf(client_secret), createdAt: now() })
    return { client_secret }
  },
  confirmTestCard(_caller, { client_secret, card }) {
    const setup = db.CardSetups.findOne({ secret: hashOf(client_secret), answer: null })
    if (!setup || settings.stripe)
      return refuse('paymentEnded', 'Este pago ha caducado. Vuelve a introducir la tarjeta.')
    const outcome =
      OUTCOMES[card] ?? refuse('cardRefused', 'Tu banco ha rechazado la tarjeta. Prueba con otra.')
    db.CardSetups.change(setup._id, draft => (draft.outcome = outcome))
    return { setupIntent: { id: setup._id } }
  },
})

const OUTCOMES: { readonly [card in TestCard]?: CardCharge['status'] } = {
  succeeds: 'succeeded',
  staysUnpaid: 'failed',
}

const forgetAbandoned = () => {
  const before = new Date(+now() - 24 * HOUR)
  for (const { _id } of db.CardSetups.find({ createdAt: { $lt: before } })) db.CardSetups.remove(_id)
}

/**
 * Buys with the card that was handed over for this account, and gives what the buyer is told. The second time it
 * only says so again. Belongs into a transaction.
 */
export function buyOnce<Answer extends string>(
  account: string,
  { setupIntent }: CardResult,
  buy: (card: CardCharge['status']) => Answer,
) {
  const setup = db.CardSetups.findOne({ _id: setupIntent.id, account })
  if (!setup?.outcome) return refuse('paymentEnded', 'Este pago ha caducado. Vuelve a introducir la tarjeta.')
  const answer = (setup.answer as Answer | undefined) ?? buy(setup.outcome)
  db.CardSetups.change(setup._id, draft => (draft.answer = answer))
  return answer
}
