/**
 * Sells courses of the academy to trainers. The pages below `/express/checkout` replace the website of a card provider.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { isBought, isBundleCheaper, ALL_COURSES, BUNDLE_PRICE } from '@/both/academy'
import type { Professional } from '@/both/contract/core'
import { escapeMarkup } from '@/both/escapeMarkup'
import { randomId } from '@/both/ids'
import { inCents } from '@/both/planCharges'
import { now } from '../../time/clock'
import { refuse } from '../../rights/refuse'
import { browserLanguage, sendServicePage } from '../../http/servicePages'
import { db, transaction } from '../../store/store'
import { serverText } from '../../texts'
import { amountText, takeCardPayment } from '../payments'

/** The platform's own account at the card provider. */
const ACCOUNT = 'acct_platform'
const CURRENCY = 'eur'

const coursesOf = (wanted: string) => db.AcademyCourses.find(wanted === ALL_COURSES ? {} : { _id: wanted })
const hasBought = ({ academyData }: Professional, wanted: string) =>
  coursesOf(wanted).every(course => isBought(academyData, course))

/**
 * Whether the buyer wants the bundle of all courses, although buying only the missing courses costs less. This can
 * become true after the checkout was opened, if the buyer has bought a course in another window.
 */
const isCheaperOneByOne = ({ academyData }: Professional, wanted: string) =>
  wanted === ALL_COURSES && !isBundleCheaper(academyData, coursesOf(ALL_COURSES))

const DAY = 24 * 3_600_000
const removeAbandoned = () => {
  const before = new Date(+now() - DAY)
  const old = db.AcademyCheckouts.find({ createdAt: { $lt: before }, paidAt: null })
  for (const { _id } of old) db.AcademyCheckouts.remove(_id)
}

/** Creates a checkout for a course or for all courses, and returns its id. Call it inside a transaction. */
export function createCheckout(buyer: Professional, wanted: string) {
  const [course] = coursesOf(wanted)
  if (!course) return refuse('notFound')
  if (hasBought(buyer, wanted)) refuse('alreadyBought')
  if (isCheaperOneByOne(buyer, wanted)) refuse('packDearer')
  removeAbandoned()
  const { finalPrice } = wanted === ALL_COURSES ? BUNDLE_PRICE : course
  return db.AcademyCheckouts.insert({
    _id: `cs_${randomId()}`,
    professionalId: buyer._id,
    wanted,
    amount: inCents(finalPrice),
    createdAt: now(),
  })
}

const checkoutOf = (id: string) => db.AcademyCheckouts.findOne(id) ?? refuse('notFound')

/** Shows the page on which a purchase is paid. */
export function sendCheckout(request: IncomingMessage, response: ServerResponse, [id]: string[]) {
  const { professionalId, wanted, amount } = checkoutOf(id!)
  const buyer = db.Professionals.findOne(professionalId)
  if (buyer && hasBought(buyer, wanted)) return redirectToConfirmation(response, wanted)
  if (buyer && isCheaperOneByOne(buyer, wanted)) return redirect(response, PATH_OF_PACK)
  const [course] = coursesOf(wanted)
  const language = browserLanguage(request)
  const price = amountText(amount, CURRENCY, language)
  const words = serverText('services.academyCheckout', { price })[language]
  const name = wanted === ALL_COURSES ? words.pack : `${course?.name}: ${course?.descShort}`
  const back = wanted === ALL_COURSES ? PATH_OF_PACK : `/academy-home/detail?course=${wanted}`
  const isRefused = isRefusedIn(request)
  return sendServicePage(
    request,
    response,
    words.title,
    `<h1>Senvara Academy</h1>
    <p>${words.text}</p>
    <dl><dt>${escapeMarkup(name)}</dt><dd>${price}</dd></dl>
    ${isRefused ? `<p role="alert"><strong>${words.refused}</strong></p>` : ''}
    <form method="post" action="/express/checkout/${id}"><button>${words.pay}</button>
    <button class="other" formaction="?refused">${words.tryRefused}</button></form>
    <a href="${escapeMarkup(back)}">${words.back}</a>`,
  )
}

const PATH_OF_PACK = '/academy-home/pack'
const redirect = (response: ServerResponse, path: string) =>
  void response.writeHead(303, { Location: path }).end()

const isRefusedIn = ({ url }: IncomingMessage) => !!url?.endsWith('?refused')

export function payCheckout(request: IncomingMessage, response: ServerResponse, [id]: string[]) {
  if (!isRefusedIn(request)) transaction(() => pay(id!))
  return sendCheckout(request, response, [id!])
}

/**
 * Redirects to the page that confirms the purchase. Also used if the buyer returns to a checkout that is already paid.
 */
function redirectToConfirmation(response: ServerResponse, wanted: string) {
  const query = wanted === ALL_COURSES ? '' : `?course=${encodeURIComponent(wanted)}`
  redirect(response, `/academy-home/compra-realizada${query}`)
}

/**
 * Charges the buyer, and adds the courses. Does nothing if the form is sent twice, or if the same courses were paid in
 * another window.
 */
function pay(id: string) {
  const checkout = checkoutOf(id)
  const { professionalId, wanted, amount } = checkout
  const buyer = db.Professionals.findOne(professionalId) ?? refuse('notFound')
  if (checkout.paidAt || hasBought(buyer, wanted) || isCheaperOneByOne(buyer, wanted)) return
  const payment = { account: ACCOUNT, customer: professionalId, amount, currency: CURRENCY }
  takeCardPayment({ ...payment, description: 'Payment for Invoice' })
  db.AcademyCheckouts.change(id, draft => (draft.paidAt = now()))
  db.Professionals.change(professionalId, draft => {
    const before = draft.academyData?.academyCourses ?? []
    const added = coursesOf(wanted).filter(course => !isBought(buyer.academyData, course))
    const academyCourses = [...before, ...added.map(({ _id }) => ({ id: _id }))]
    draft.academyData = { ...draft.academyData, academyCourses }
  })
}
