/**
 * Stands in for the accounts of a card provider: stores the accounts of businesses (`CardAccounts`), and sends the page
 * on which a business opens an account and the dashboard that shows its balance.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Language } from '@/both/contract/core'
import { escapeMarkup } from '@/both/escapeMarkup'
import { randomId } from '@/both/ids'
import { usualTax } from '@/both/taxes'
import { now } from '../../time/clock'
import { refuse } from '../../rights/refuse'
import { browserLanguage, readAuthorizationRequest, sendServicePage } from '../../http/servicePages'
import { db, transaction } from '../../store/store'
import { serverText } from '../../texts'
import { amountText } from './amountText'
import { balanceOf } from './ledger'
import { hashOf } from '../../rights/signIns'

const MINUTE = 60_000
const inMinutes = (minutes: number) => new Date(+now() + minutes * MINUTE)

/**
 * Returns the id of the account for which an authorization code was issued. Each code works once. Call it inside a
 * transaction.
 */
export function redeemCode(code: string) {
  const account = db.CardAccounts.findOne({ code: hashOf(code), codeEndsAt: { $gt: now() } })
  if (!account) return refuse('badCode')
  db.CardAccounts.change(account._id, draft => {
    delete draft.code
    delete draft.codeEndsAt
  })
  return account._id
}

/** Returns the taxes of a new account: only the usual tax of the country. */
export function taxesOf(account: string, countryCode?: string) {
  const tax = usualTax(countryCode)
  return tax ? [{ ...tax, stripe_taxRate: `txr_${account}` }] : []
}

/** Returns a path that opens the dashboard of an account for 30 minutes. Call it inside a transaction. */
export function createLogin(account: string) {
  const login = randomId()
  const isKnown = db.CardAccounts.change(account, draft => {
    Object.assign(draft, { login: hashOf(login), loginEndsAt: inMinutes(30) })
  })
  return isKnown ? `/express/dashboard/${login}` : refuse('notFound')
}

const emailIn = (search: URLSearchParams) => search.get('stripe_user[email]') ?? ''

/** Sends a simulated page of the card provider, on which a business opens an account for card payments. */
export function askToConnect(request: IncomingMessage, response: ServerResponse) {
  const { returnWith, search, searchParams } = readAuthorizationRequest(request)
  const email = escapeMarkup(emailIn(searchParams))
  const words = serverText('services.cardAccount', { email })[browserLanguage(request)]
  return sendServicePage(
    request,
    response,
    words.title,
    `<h1>${words.heading}</h1><p>${words.text}</p>
    <form method="post" action="${escapeMarkup(`/express/oauth/authorize${search}`)}"><button>${words.connect}</button></form>
    <a href="${escapeMarkup(returnWith({ error: 'access_denied' }))}">${words.notNow}</a>`,
  )
}

export function connectAccount(request: IncomingMessage, response: ServerResponse) {
  const { returnWith, searchParams } = readAuthorizationRequest(request)
  const code = randomId()
  const account = { _id: `acct_${randomId()}`, email: emailIn(searchParams).slice(0, 320), createdAt: now() }
  transaction(() => db.CardAccounts.insert({ ...account, code: hashOf(code), codeEndsAt: inMinutes(10) }))
  response.writeHead(303, { Location: returnWith({ code }) }).end()
}

const money = (amounts: Map<string, number>, language: Language) =>
  [...amounts].map(([currency, cents]) => escapeMarkup(amountText(cents, currency, language)))

export function sendDashboard(request: IncomingMessage, response: ServerResponse, [login]: string[]) {
  const account = db.CardAccounts.findOne({ login: hashOf(login!), loginEndsAt: { $gt: now() } })
  if (!account) return refuse('notFound')
  const { available, pending } = balanceOf(account._id)
  const language = browserLanguage(request)
  const words = serverText('services.cardDashboard')[language]
  const facts = [
    [words.available, money(available, language).join('<br>') || '0'],
    [words.pending, money(pending, language).join('<br>') || '0'],
  ]
  const shown = facts.map(([label, value]) => `<dt>${label}</dt><dd>${value}</dd>`).join('')
  return sendServicePage(
    request,
    response,
    words.title,
    `<h1>${words.title}</h1><p>${escapeMarkup(account.email)}</p><dl>${shown}</dl>`,
  )
}
