import type { IncomingMessage, ServerResponse } from 'node:http'
import { escapeMarkup } from '@/both/escapeMarkup'
import { randomId } from '@/both/ids'
import type { Professional } from '@/both/contract/core'
import { now } from '../../time/clock'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { professionalSide } from '../../rights/rights'
import { browserLanguage, readAuthorizationRequest, sendServicePage } from '../../http/servicePages'
import { db, transaction } from '../../store/store'
import { serverText } from '../../texts'
import { hashOf } from '../../rights/signIns'

/** The stored connection to the meeting account. `refresh_token` is never sent to pages. */
type Connection = NonNullable<Professional['zoomData']> & { refresh_token: string }

const CODE_LASTS = 10 * 60_000

export const methods = defineMethods({
  connectZoomAccount(caller, code) {
    const account = db.MeetingAccounts.findOne({ code: hashOf(code), codeEndsAt: { $gt: now() } })
    if (!account) return refuse('badCode')
    const refresh_token = randomId() + randomId()
    db.MeetingAccounts.change(account._id, draft => {
      delete draft.code
      delete draft.codeEndsAt
      draft.token = hashOf(refresh_token)
    })
    const zoomData: Connection = {
      refresh_token,
      hasRefreshToken: true,
      personalMeetingURL: account.room,
    }
    db.Professionals.change(professionalSide(caller)._id, own => void (own.zoomData = zoomData))
  },
  disconnectZoomAccount(caller) {
    const { _id, zoomData } = professionalSide(caller)
    const token = (zoomData as Connection | undefined)?.refresh_token
    const account = token && db.MeetingAccounts.findOne({ token: hashOf(token) })
    if (account) db.MeetingAccounts.remove(account._id)
    db.Professionals.change(_id, own => void delete own.zoomData)
  },
  testZoomAccountConnection(caller) {
    const connection = professionalSide(caller).zoomData as Connection | undefined
    if (!connection) return refuse('notConnected')
    if (!db.MeetingAccounts.findOne({ token: hashOf(connection.refresh_token) })) refuse('badToken')
  },
})

/**
 * Sends the page on which users allow the platform to use their meeting account, instead of the page of the meeting
 * service.
 */
export function askForMeetings(request: IncomingMessage, response: ServerResponse) {
  const { returnWith, search } = readAuthorizationRequest(request)
  const words = serverText('services.meetingAccount')[browserLanguage(request)]
  return sendServicePage(
    request,
    response,
    words.title,
    `<h1>${words.heading}</h1><p>${words.text}</p>
    <form method="post" action="${escapeMarkup(`/oauth/authorize${search}`)}"><button>${words.connect}</button></form>
    <a href="${escapeMarkup(returnWith({ error: 'access_denied' }))}">${words.notNow}</a>`,
  )
}

export function connectMeetings(request: IncomingMessage, response: ServerResponse) {
  const { returnWith, origin } = readAuthorizationRequest(request)
  const [_id, code] = [randomId(), randomId()]
  // Links for clients need a host with a dot, so "localhost" is replaced.
  const room = `${origin.replace('//localhost', '//127.0.0.1')}/j/${_id}`
  const codeEndsAt = new Date(+now() + CODE_LASTS)
  transaction(() => db.MeetingAccounts.insert({ _id, room, code: hashOf(code), codeEndsAt }))
  response.writeHead(303, { Location: returnWith({ code }) }).end()
}

export function sendMeetingRoom(request: IncomingMessage, response: ServerResponse, [id]: string[]) {
  if (!db.MeetingAccounts.findOne(id!)) return refuse('notFound')
  const { title, text } = serverText('services.meetingRoom')[browserLanguage(request)]
  return sendServicePage(request, response, title, `<h1>${title}</h1><p>${text}</p>`)
}
