import type { Professional } from '@/both/contract/core'
import { escapeMarkup } from '@/both/escapeMarkup'
import { businessName } from '@/both/people'
import { countCall, countFor } from '../connection/attempts'
import type { Caller } from '../connection/caller'
import { presentCauser } from '../connection/causer'
import { refuse, Refused } from '../connection/refuse'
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

/** The first heading of a mail, for those that come without a subject. */
export const headingOf = (html: string) => asText(/<h[12]\b.*?<\/h[12]>/is.exec(html)?.[0] ?? '')

const HOUR = 3_600_000

interface NewMail {
  /** The business that writes to its clients and members. */
  from?: Professional
  to: string
  subject: string
  html: string
  /** It holds a link by which its reader comes in, and shows that the address is theirs. Named by what limits it. */
  wayIn?: 'receiving' | 'remembering'
}

const SENDER =
  'margin:0;padding:20px 16px 12px;background:#f6f8fa;color:#4f5a69;' +
  'font:600 14px/1.4 Montserrat,Arial,sans-serif;text-align:center'
/** Who writes where no business does. */
const PLATFORM = '<img src="/img/logo-senvara-3.0.png" alt="" height="32">'

/** Until somebody has shown that an address is theirs, what is sent there waits. */
export function isUnconfirmedAddress(to: string) {
  const accounts = db.Users.find({ email: to })
  // Beside the account that somebody has confirmed, others may wait in vain.
  return accounts.length > 0 && accounts.every(({ unconfirmed }) => unconfirmed)
}

/** Belongs into the transaction that the mail tells of: one without the other would mislead people. */
export function sendMail({ from, to, subject, html: content, wayIn }: NewMail) {
  const name = from && inOneLine(businessName(from))
  const html = `<p style="${SENDER}">${name ? escapeMarkup(name) : PLATFORM}</p>${content}`
  const mail = {
    ...(name && { from: name }),
    ...{ to, subject: inOneLine(subject), html, text: asText(html), sentAt: now() },
  }
  if (wayIn) countWayIn(to, wayIn)
  if (wayIn || !isUnconfirmedAddress(to)) db.Outbox.insert(mail)
  else {
    dropWaiting(to, LONGEST_WAIT)
    db.WaitingMails.insert(mail)
  }
}

/** Refuses a mail that goes where nobody may want it, when the caller has caused many, or its reader has got many. */
export function countWayIn(to: string, limit: 'receiving' | 'remembering') {
  const causer = presentCauser()
  if (!causer) return
  checkMayInvite(causer, to)
  const receiver = `${whoseShare(causer, to)}${to}`
  countFor(receiver, limit)
  try {
    countCall(causer, 'mailing')
  } catch (error) {
    // What is not sent must not stand in the way of what could be.
    countFor(receiver, limit, -1)
    throw error
  }
}

/** Strangers who write somewhere again and again must keep nobody else from it, nor its owner from asking for a link. */
const whoseShare = ({ user }: Caller, to: string) =>
  user && (!user.unconfirmed || user.email === to) ? `${user._id} ` : ''

const isForTooMany = (error: unknown) => error instanceof Refused && !!error.more.wait

/** For mails without which all the rest holds: they are left out where too many have been sent. */
export function sendIfRoom(send: () => void) {
  try {
    send()
  } catch (error) {
    if (!isForTooMany(error)) throw error
  }
}

/** For mails that somebody is told to look for: whoever has got too many finds the last one. */
export function sendOrFind(to: string, send: () => void) {
  try {
    send()
  } catch (error) {
    const sentAt = { $gt: new Date(now().getTime() - HOUR) }
    if (!isForTooMany(error) || !db.Outbox.findOne({ to, sentAt })) throw error
  }
}

/** An account that anybody can have made in a second writes to its own addresses alone. */
function checkMayInvite({ user }: Caller, to: string) {
  if (!user?.unconfirmed || [user.email, user.newEmail].includes(to)) return
  refuse('unconfirmed', 'Antes de invitar a alguien, confirma tu correo con el enlace que te hemos enviado.')
}

/** What is older would tell of yesterday. */
const LONGEST_WAIT = 24 * HOUR

/** Drops what waits for an address to be confirmed, for longer than this. */
export function dropWaiting(to: string, time = 0) {
  const latest = new Date(now().getTime() - time)
  for (const { _id } of db.WaitingMails.find({ to, sentAt: { $lte: latest } })) db.WaitingMails.remove(_id)
}

/** Somebody reads what is sent there. */
export function sendWaiting(to: string) {
  dropWaiting(to, LONGEST_WAIT)
  for (const { _id, ...mail } of db.WaitingMails.find({ to })) db.Outbox.insert({ ...mail, sentAt: now() })
  dropWaiting(to)
}

/** A line break would begin another line of the mail's head. */
const inOneLine = (text: string) => text.replace(/\s+/g, ' ')

export const mailsNewestFirst = () => [...db.Outbox.find()].reverse()

const linksIn = (html: string, address: string) =>
  [...html.matchAll(/\bhref\s*=\s*(?:"([^"]*)"|'([^']*)')/gi)].map(([, double, single]) => {
    const link = unescape(double ?? single ?? '')
    return URL.canParse(link, address) ? new URL(link, address).href : link
  })

/** The outbox for scripts: links without a host lead to the address under which it was asked. */
export const outboxAsJson = (address: string) =>
  mailsNewestFirst().map(({ _id, ...mail }) => ({ id: _id, ...mail, links: linksIn(mail.html, address) }))
