/**
 * Pages that do not belong to the client application. Most of them stand in for outside services, such as the card
 * provider. `reading` contains the pages for GET requests, `writing` those for POST requests.
 */
import type { Pages } from '../http/http'
import { payCheckout, sendCheckout } from './academy/checkout'
import { receiveForm, sendForm } from './academy/lessonForm'
import { askForMeetings, connectMeetings, sendMeetingRoom } from './agenda/meetingAccount'
import { sendClubPage } from './club/club'
import { askToConnect, connectAccount, sendDashboard } from './payments/account'
import { sendInvoice } from './payments/invoicePdf'
import { payHostedInvoice, sendHostedInvoice } from './subscriptions/invoices'

export const reading: Pages = [
  [/^\/invoices\/(\w+)\.pdf$/, sendInvoice],
  [/^\/express\/invoices\/(\w+)$/, sendHostedInvoice],
  [/^\/express\/oauth\/authorize$/, askToConnect],
  [/^\/oauth\/authorize$/, askForMeetings],
  [/^\/j\/(\w+)$/, sendMeetingRoom],
  [/^\/express\/dashboard\/(\w+)$/, sendDashboard],
  [/^\/express\/checkout\/(\w+)$/, sendCheckout],
  [/^\/forms\/(\w+)$/, sendForm],
  [/^\/(lp-traloclub-main|lp-traloclub-launch-event)\/$/, sendClubPage],
]

export const writing: Pages = [
  [/^\/express\/invoices\/(\w+)$/, payHostedInvoice],
  [/^\/express\/oauth\/authorize$/, connectAccount],
  [/^\/oauth\/authorize$/, connectMeetings],
  [/^\/express\/checkout\/(\w+)$/, payCheckout],
  [/^\/forms\/(\w+)$/, receiveForm],
]
