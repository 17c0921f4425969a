/**
 * Sends mails, by storing them in `Outbox`. The page `/outbox` shows them; no real mails are sent.
 *
 * Mails to an address that nobody has confirmed are stored in `WaitingMails` instead. They are sent after the
 * confirmation, or deleted after 24 hours. Only mails with a link that confirms the address are sent immediately. Their
 * number is limited, to protect the receivers.
 */
import type { Professional } from '@/both/contract/core'
import { escapeMarkup } from '@/both/escapeMarkup'
import { businessName } from '@/both/people'
import { countCall, countFor } from '../connection/attempts'
import type { Caller } from '../rights/caller'
import { currentCaller } from '../rights/currentCaller'
import { refuse, Refused } from '../rights/refuse'
import { now } from '../time/clock'
import { db } from '../store/store'

const SIGNS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'", nbsp: ' ' }
const unescape = (html: string) => html.replace(/&(\w+|#39);/g, (sign, name) => SIGNS[name] ?? sign)

const asText = (html: string) => {
  const lines = html
    .replace(/<(style|script|title)\b.*?<\/\1>/gis, '')
    .replace(/\s+/g, ' ')
    .replace(/<(br|\/p|\/div|\/h\d|ul|ol|\/li|\/tr)\b[^>]*>/gi, '\n')
    .replace(/<\/t[dh]>/gi, ' ')
    .replace(/<[^>]+>/g, '')
    .split('\n')
  return unescape(lines.map(line => line.trim()).join('\n')).trim()
}

/** Returns the first heading of a mail, which is the default subject. */
export const headingOf = (html: string) => asText(/<h[12]\b.*?<\/h[12]>/is.exec(html)?.[0] ?? '')

const HOUR = 3_600_000

interface NewMail {
  /** The business that writes to its clients or team members. Default: the platform. */
  from?: Professional
  to: string
  subject: string
  html: string
  /** The name of the limit for mails with a link that gives access to an account. Missing for all other mails. */
  accessLimit?: 'accessMails' | 'passwordMails'
}

const SENDER =
  'margin:0;padding:20px 16px 12px;background:#f6f8fa;color:#4f5a69;' +
  'font:600 14px/1.4 Montserrat,Arial,sans-serif;text-align:center'
/** The logo at the top of mails from the platform. Mails from a business show its name instead. */
const PLATFORM = '<img src="/img/logo-senvara-3.0.png" alt="" height="32">'

/** Whether mails to this address must wait: it belongs to one or more accounts, but none of them is confirmed. */
export function isUnconfirmedAddress(to: string) {
  const accounts = db.Users.find({ email: to })
  return accounts.length > 0 && accounts.every(({ unconfirmed }) => unconfirmed)
}

/**
 * Sends a mail, or stores it until the address is confirmed. Call this function inside the transaction of the change
 * that the mail is about, so that both are stored, or neither.
 */
export function sendMail({ from, to, subject, html: content, accessLimit }: NewMail) {
  const name = from && inOneLine(businessName(from))
  const html = `<p style="${SENDER}">${name ? escapeMarkup(name) : PLATFORM}</p>${content}`
  const mail = {
    ...(name && { from: name }),
    to,
    subject: inOneLine(subject),
    html,
    text: asText(html),
    sentAt: now(),
  }
  if (accessLimit) checkAccessMailLimits(to, accessLimit)
  if (accessLimit || !isUnconfirmedAddress(to)) db.Outbox.insert(mail)
  else {
    deleteWaitingMails(to, LONGEST_WAIT)
    db.WaitingMails.insert(mail)
  }
}

/**
 * Refuses a mail with a link that gives access to an account, if the caller has caused too many of these mails, or the
 * address has received too many.
 */
export function checkAccessMailLimits(to: string, limit: 'accessMails' | 'passwordMails') {
  const causer = currentCaller()
  if (!causer) return
  checkReceiver(causer, to)
  const receiver = `${receiverKeyOf(causer, to)}${to}`
  countFor(receiver, limit)
  try {
    countCall(causer, 'sentMails')
  } catch (error) {
    // The mail is not sent, so it is subtracted from the receiver's limit.
    countFor(receiver, limit, -1)
    throw error
  }
}

/**
 * Returns the first part of the key under which mails to a receiver are counted. All callers without a confirmed
 * account share one limit for each receiver. Confirmed users and the owner of the address have limits of their own, so
 * strangers cannot prevent the owner from requesting a link.
 */
const receiverKeyOf = ({ user }: Caller, to: string) =>
  user && (!user.unconfirmed || user.email === to) ? `${user._id} ` : ''

const isLimitError = (error: unknown) => error instanceof Refused && !!error.more.wait

/** Sends a mail that is not essential. If too many mails have been sent, the mail is left out without an error. */
export function sendIfRoom(send: () => void) {
  try {
    send()
  } catch (error) {
    if (!isLimitError(error)) throw error
  }
}

/**
 * Calls `send`, which sends a mail that the user is waiting for. If too many mails have been sent, `send` throws. This
 * error is ignored if the address has received a mail within the last hour, because the user can use that mail.
 */
export function sendOrFind(to: string, send: () => void) {
  try {
    send()
  } catch (error) {
    const sentAt = { $gt: new Date(now().getTime() - HOUR) }
    if (!isLimitError(error) || !db.Outbox.findOne({ to, sentAt })) throw error
  }
}

/**
 * Users without a confirmed address can only send mails to their own addresses, because anybody can create such an
 * account within a second.
 */
function checkReceiver({ user }: Caller, to: string) {
  if (!user?.unconfirmed || [user.email, user.newEmail].includes(to)) return
  refuse('unconfirmed')
}

/** In ms. Mails that have waited for longer are outdated, and are not sent any more. */
const LONGEST_WAIT = 24 * HOUR

/** Deletes the mails that have waited for this address for longer than `time` ms. */
export function deleteWaitingMails(to: string, time = 0) {
  const latest = new Date(now().getTime() - time)
  for (const { _id } of db.WaitingMails.find({ to, sentAt: { $lte: latest } })) db.WaitingMails.remove(_id)
}

/** Sends the mails that have waited for the confirmation of this address. */
export function sendWaitingMails(to: string) {
  deleteWaitingMails(to, LONGEST_WAIT)
  for (const { _id, ...mail } of db.WaitingMails.find({ to })) db.Outbox.insert({ ...mail, sentAt: now() })
  deleteWaitingMails(to)
}

/** Replaces line breaks by spaces, because a line break would start a new header in the mail. */
const inOneLine = (text: string) => text.replace(/\s+/g, ' ')

export const mailsNewestFirst = () => [...db.Outbox.find()].reverse()

const linksIn = (html: string, address: string) =>
  [...html.matchAll(/\bhref\s*=\s*(?:"([^"]*)"|'([^']*)')/gi)].map(([, double, single]) => {
    const link = unescape(double ?? single ?? '')
    return URL.canParse(link, address) ? new URL(link, address).href : link
  })

/**
 * Returns the sent mails for scripts. `address` is the address of the server, with which relative links are completed.
 */
export const outboxAsJson = (address: string) =>
  mailsNewestFirst().map(({ _id, ...mail }) => ({ id: _id, ...mail, links: linksIn(mail.html, address) }))
