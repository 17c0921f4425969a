import type { IncomingMessage, ServerResponse } from 'node:http'
import { isBought, PACK, PACK_PRICE } from '@/both/academy'
import type { Professional } from '@/both/contract/core'
import { escapeMarkup } from '@/both/escapeMarkup'
import { randomId } from '@/both/ids'
import { inCents } from '@/both/planCharges'
import { now } from '../../time/clock'
import { refuse } from '../../connection/refuse'
import { sendServicePage } from '../../http/servicePages'
import { db, transaction } from '../../store/store'
import { amountText, takeCardPayment } from '../payments'

/** The platform's own at the card provider. */
const ACCOUNT = 'acct_platform'
const CURRENCY = 'eur'

const coursesOf = (wanted: string) => db.AcademyCourses.find(wanted === PACK ? {} : { _id: wanted })
const hasAll = ({ academyData }: Professional, wanted: string) =>
  coursesOf(wanted).every(course => isBought(academyData, course))

const DAY = 24 * 3_600_000
const forgetAbandoned = () => {
  const before = new Date(+now() - DAY)
  const old = db.AcademyCheckouts.find({ createdAt: { $lt: before }, paidAt: null })
  for (const { _id } of old) db.AcademyCheckouts.remove(_id)
}

/** Belongs into a transaction. Gives its id. */
export function createCheckout(buyer: Professional, wanted: string) {
  const [course] = coursesOf(wanted)
  if (!course) return refuse('notFound', 'Este curso ya no existe.')
  if (hasAll(buyer, wanted)) refuse('alreadyBought', 'Ya lo has comprado. Lo tienes en tus cursos.')
  forgetAbandoned()
  const { finalPrice } = wanted === PACK ? PACK_PRICE : course
  return db.AcademyCheckouts.insert({
    _id: `cs_${randomId()}`,
    professionalId: buyer._id,
    wanted,
    amount: inCents(finalPrice),
    createdAt: now(),
  })
}

const checkoutOf = (id: string) =>
  db.AcademyCheckouts.findOne(id) ?? refuse('notFound', 'There is no such checkout')

/** Stands in for the card provider's page, on which a purchase is paid. */
export function sendCheckout(request: IncomingMessage, response: ServerResponse, [id]: string[]) {
  const { professionalId, wanted, amount } = checkoutOf(id!)
  const buyer = db.Professionals.findOne(professionalId)
  if (buyer && hasAll(buyer, wanted)) return sendOn(response, wanted)
  const [course] = coursesOf(wanted)
  const name = wanted === PACK ? 'Pack completo' : `${course?.name}: ${course?.descShort}`
  const back = wanted === PACK ? '/academy-home/pack' : `/academy-home/detail?course=${wanted}`
  const isRefused = isRefusedIn(request)
  const price = amountText(amount, CURRENCY)
  return sendServicePage(
    request,
    response,
    'Pago con tarjeta',
    `<h1>Senvara Academy</h1>
    <p>Esta página ocupa el lugar de la plataforma de pagos: no se cobra nada.</p>
    <dl><dt>${escapeMarkup(name)}</dt><dd>${price}</dd></dl>
    ${isRefused ? '<p role="alert"><strong>El banco ha rechazado la tarjeta. No has pagado nada.</strong></p>' : ''}
    <form method="post" action="/express/checkout/${id}"><button>Pagar ${price}</button>
    <button class="other" formaction="?refused">Probar una tarjeta rechazada</button></form>
    <a href="${escapeMarkup(back)}">Volver sin pagar</a>`,
  )
}

const isRefusedIn = ({ url }: IncomingMessage) => !!url?.endsWith('?refused')

export function payCheckout(request: IncomingMessage, response: ServerResponse, [id]: string[]) {
  if (isRefusedIn(request)) return sendCheckout(request, response, [id!])
  const { wanted } = transaction(() => pay(id!))
  return sendOn(response, wanted)
}

/** Where buyers learn that it is theirs, also when they come back to a page that they have paid on. */
function sendOn(response: ServerResponse, wanted: string) {
  const query = wanted === PACK ? '' : `?course=${encodeURIComponent(wanted)}`
  response.writeHead(303, { Location: `/academy-home/compra-realizada${query}` }).end()
}

/** A page that is sent twice, or paid for in two windows, costs once. */
function pay(id: string) {
  const checkout = checkoutOf(id)
  const { professionalId, wanted, amount } = checkout
  const buyer = db.Professionals.findOne(professionalId)
  if (!buyer) return refuse('notFound', 'This account is gone')
  if (checkout.paidAt || hasAll(buyer, wanted)) return checkout
  const payment = { account: ACCOUNT, customer: professionalId, amount, currency: CURRENCY }
  takeCardPayment({ ...payment, description: 'Payment for Invoice' })
  db.AcademyCheckouts.change(id, draft => (draft.paidAt = now()))
  db.Professionals.change(professionalId, draft => {
    const before = draft.academyData?.academyCourses ?? []
    const added = coursesOf(wanted).filter(course => !isBought(buyer.academyData, course))
    const academyCourses = [...before, ...added.map(({ _id }) => ({ id: _id }))]
    draft.academyData = { ...draft.academyData, academyCourses }
  })
  return checkout
}
