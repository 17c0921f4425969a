import type { IncomingMessage, ServerResponse } from 'node:http'
import { escapeMarkup } from '@/both/escapeMarkup'
import { randomId } from '@/both/ids'
import { now } from '../../clock'
import { refuse } from '../../connection/refuse'
import { sendContent, typeOf } from '../../http/content'
import { settings } from '../../settings'
import { db, transaction } from '../../store/store'
import { hashOf } from '../accounts'
import { balanceOf } from './ledger'

/** The account of a business at the card provider. */
export interface CardAccount {
  _id: string
  email: string
  createdAt: Date
  /** Hashes of what connects the account, once, and of what opens its dashboard, for a while. */
  code?: string
  login?: string
  codeEndsAt?: Date
  loginEndsAt?: Date
}

const MINUTE = 60_000
const inMinutes = (minutes: number) => new Date(+now() + minutes * MINUTE)

/** Belongs into a transaction. Gives the id of the account that the code stands for. */
export function redeemCode(code: string) {
  const account = db.CardAccounts.findOne({ code: hashOf(code), codeEndsAt: { $gt: now() } })
  if (!account) return refuse('badCode', 'La autorización ha caducado. Vuelve a conectar tu cuenta.')
  db.CardAccounts.change(account._id, draft => {
    delete draft.code
    delete draft.codeEndsAt
  })
  return account._id
}

/** Belongs into a transaction. Gives the address at which the account's dashboard opens. */
export function createLogin(account: string) {
  const login = randomId()
  const isKnown = db.CardAccounts.change(account, draft => {
    Object.assign(draft, { login: hashOf(login), loginEndsAt: inMinutes(30) })
  })
  return isKnown ? `/express/dashboard/${login}` : refuse('notFound', 'Esta cuenta de pagos ya no existe.')
}

const style = `
  body { display: grid; place-content: center; min-height: 100dvh; margin: 0; padding: 24px; box-sizing: border-box;
    font: 16px/1.5 system-ui, sans-serif; color: #1f2933; background: #f4f6f8 }
  main { max-width: 26rem; padding: 32px; border-radius: 12px; background: #fff; box-shadow: 0 1px 4px #0002 }
  h1 { margin: 0 0 12px; font-size: 22px } p { margin: 0 0 20px; overflow-wrap: anywhere } dd { margin: 0 0 12px; font-size: 20px }
  button, a { display: block; box-sizing: border-box; width: 100%; padding: 12px; border: 0; border-radius: 8px; font: inherit; text-align: center }
  button { color: #fff; background: #4338ca; cursor: pointer } a { margin-top: 8px; color: #4338ca }`

const sendHtml = (request: IncomingMessage, response: ServerResponse, content: string) => {
  const head = `<meta name="viewport" content="width=device-width"><title>Cuenta de pagos</title><style>${style}</style>`
  const html = `<!doctype html><html lang="es"><head><meta charset="utf-8">${head}</head><body><main>${content}</main></body></html>`
  return sendContent(request, response, html, { type: typeOf('page.html') })
}

const wanted = (request: IncomingMessage) => {
  const { searchParams, search } = new URL(request.url!, 'http://server')
  const back = URL.parse(searchParams.get('redirect_uri') ?? '')
  // Codes go to the addresses of the platform alone.
  if (!back || back.host !== request.headers.host) return refuse('badInput', 'This address is not registered')
  const returnWith = (answer: Record<string, string>) => {
    const address = new URL(back)
    for (const [name, value] of Object.entries({ ...answer, state: searchParams.get('state') ?? '' }))
      address.searchParams.set(name, value)
    return address.href
  }
  return { returnWith, search, email: searchParams.get('stripe_user[email]') ?? '' }
}

/** Stands in for the card provider's page, on which a business opens its account. */
export function askToConnect(request: IncomingMessage, response: ServerResponse) {
  const { returnWith, search, email } = wanted(request)
  return sendHtml(
    request,
    response,
    `<h1>Abre tu cuenta de pagos</h1>
    <p>Esta página ocupa el lugar de la plataforma de pagos. La cuenta será de <strong>${escapeMarkup(email)}</strong>.</p>
    <form method="post" action="${escapeMarkup(`/express/oauth/authorize${search}`)}"><button>Conectar la cuenta</button></form>
    <a href="${escapeMarkup(returnWith({ error: 'access_denied' }))}">Ahora no</a>`,
  )
}

export function connectAccount(request: IncomingMessage, response: ServerResponse) {
  const { returnWith, email } = wanted(request)
  const code = randomId()
  const account = { _id: `acct_${randomId()}`, email: email.slice(0, 320), createdAt: now() }
  transaction(() => db.CardAccounts.insert({ ...account, code: hashOf(code), codeEndsAt: inMinutes(10) }))
  response.writeHead(303, { Location: returnWith({ code }) }).end()
}

const money = (amounts: Map<string, number>) =>
  [...amounts].map(([currency, cents]) => {
    const symbol = settings.currencies.find(({ name }) => name === currency)?.symbol ?? currency
    return `${(cents / 100).toFixed(2).replace('.', ',')} ${escapeMarkup(symbol)}`
  })

export function sendDashboard(request: IncomingMessage, response: ServerResponse, [login]: string[]) {
  const account = db.CardAccounts.findOne({ login: hashOf(login!), loginEndsAt: { $gt: now() } })
  if (!account) return refuse('notFound', 'There is no such account')
  const { available, pending } = balanceOf(account._id)
  const facts = [
    ['Disponible', money(available).join('<br>') || '0'],
    ['En espera', money(pending).join('<br>') || '0'],
  ]
  const shown = facts.map(([label, value]) => `<dt>${label}</dt><dd>${value}</dd>`).join('')
  return sendHtml(
    request,
    response,
    `<h1>Tu cuenta de pagos</h1><p>${escapeMarkup(account.email)}</p><dl>${shown}</dl>`,
  )
}
