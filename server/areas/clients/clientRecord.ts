/**
 * Methods and publications for a client's record: the profile, the trainers, the chat limit and the offered add-ons.
 */
import { chatLimitsOf, applyChatLimit } from '@/both/chatLimits'
import { willBeCharged } from '@/both/clientSubscription'
import { readsChatWith } from '@/both/chatSides'
import type { Client } from '@/both/contract/clients'
import type { Caller } from '../../rights/caller'
import { applyChanges } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { OF_CLIENTS } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import {
  isPermitted,
  managedClient,
  membersOf,
  ownClient,
  permitted,
  professionalSide,
  signedIn,
  teamMember,
  teamOf,
  visibleClients,
} from '../../rights/rights'
import { ownDocument } from '../../rights/shownPlan'
import { cleanMarkup } from '../../mails/cleanMarkup'
import { checkGetsMail, pageInMail } from '../../mails/letter'
import { headingOf, sendMail } from '../../mails/outbox'
import { schedule } from '../../work/dueWork'
import { recipientOf } from '../../mails/recipients'
import { db } from '../../store/store'
import { hasLostEmail, mayGetEmail } from '../accounts'
import { formerPayer } from '../payments'
import { refuseEndedVoucher } from '../vouchers'
import { cancelArchiving } from './archiving'
import { checkChosenTags, giveTags } from './automations'
import { changeCarers } from './carers'
import { sendAccess } from './clientAccess'
import { changeClientEmail } from './newClients'
import { findProfileChanges, applyProfileChanges, updateOwnAccount, withoutPersonalFields } from './profile'

export const methods = defineMethods({
  updateClientAccount(caller, { _id, numLimitChat, language, ...info }, photo, tags, services, start) {
    if (caller.role === 'client')
      return updateOwnAccount(ownClient(caller, _id), { ...info, language }, photo || undefined, start)
    const client = managedClient(caller, _id)
    const edited = {
      ...(isPermitted(caller, 'user_info') ? info : withoutPersonalFields(info)),
      tags,
      services,
    }
    const changes = findProfileChanges(client, start, edited)
    db.Clients.change(_id, draft => applyProfileChanges(draft, changes))
    if (numLimitChat) limitChat(client, Number.parseInt(numLimitChat))
    if (changes.archivedAt) planArchiving(caller, client, changes.archivedAt)
    if (changes.tags) giveTags(_id, checkChosenTags(caller, changes.tags, client.tags), true)
    if (changes.email !== undefined) changeClientEmail(caller, client, changes.email)
  },
  removeArchiveClient(caller, { clientId }) {
    const { _id, subscriptionData } = managedClient(caller, clientId)
    permitEndingPayments(caller, subscriptionData)
    if (subscriptionData.archived) refuse('archived')
    cancelArchiving(_id)
    db.Clients.change(_id, client => {
      delete client.subscriptionData.archivedAt
      delete client.subscriptionData.activeUntil
    })
  },
  sendMailInvitation(caller, { _clientInfo, sendPassword }) {
    sendAccess(managedClient(caller, _clientInfo._id), sendPassword)
  },

  updateConfigChatClient(caller, clientId, numLimitChat, msgPendingSend, start) {
    changeSubscription(caller, clientId, data => {
      const known = { ...chatLimitsOf(data.configChat, db.Professionals.findOne(data.professionalId)) }
      const limits = applyChanges(known, start, { numLimitChat, msgPendingSend })
      // If only the messages left in this month change, the limit of a plan or add-on still ends with the next plan.
      data.configChat =
        limits.numLimitChat === known.numLimitChat ? { ...data.configChat, ...limits } : limits
    })
  },
  deassignPt(caller, memberId, clientId) {
    if (caller.role === 'collaborator' && memberId !== professionalSide(caller)._id) refuse('ownerSettles')
    changeCarers(managedClient(caller, clientId)._id, carers => carers.filter(id => id !== memberId))
  },
  updateCollaboratorIdByClient(caller, clientId) {
    const team = teamIds(caller)
    changeCarers(managedClient(caller, clientId)._id, carers => carers.filter(id => team.includes(id)))
  },
  getChatsByCol(caller, memberId, clientId, most) {
    const [one, other] = [managedClient(caller, clientId)._id, teamMember(teamOf(caller), memberId)._id]
    if (!readsChatWith(caller, other)) refuse('notAllowed')
    const between = [
      { 'from._id': one, 'to._id': other },
      { 'from._id': other, 'to._id': one },
    ]
    const newest = { sort: { createdAt: -1 }, limit: most } as const
    return [...db.Messages.find({ $or: between, removed: null }, newest)].reverse()
  },

  offerPrivateAddonToClient(caller, clientId, addonId) {
    const addon = db.Addons.findOne({ _id: addonId, professionalId: teamOf(caller), ...NOT_REMOVED })
    if (!addon) return refuse('notFound')
    refuseEndedVoucher(addon, managedClient(caller, clientId))
    changeSubscription(caller, clientId, data => {
      const others = (data.privateAddonsOffered ?? []).filter(offer => offer.addon !== addonId)
      data.privateAddonsOffered = [...others, { addon: addonId }]
    })
  },
  removeOfferedAddon(caller, clientId, addonId) {
    changeSubscription(caller, clientId, data => {
      data.privateAddonsOffered = data.privateAddonsOffered?.filter(offer => offer.addon !== addonId)
    })
  },
  clearUnreadPurchases(caller, clientId) {
    changeSubscription(caller, clientId, data => (data.unreadPurchases = false))
  },
  languageOfClient: (caller, clientId) => recipientOf(payerOrClient(caller, clientId)).language,
  sendPrint(caller, { _id }, _professional, html, subject) {
    const client = payerOrClient(caller, _id)
    const to = checkGetsMail(client)
    const page = cleanMarkup(html)
    sendMail({
      from: recipientOf(client).business,
      to,
      subject: subject.trim() || headingOf(page),
      html: pageInMail(page),
    })
  },
})

export const publications = definePublications({
  allClientsStatic: caller => ({
    Clients: db.Clients.find(visibleClients(caller), OF_CLIENTS.inMenus(caller)),
  }),
  clientProfileByID(caller, clientId) {
    if (!clientId) return {}
    if (caller.role === 'client')
      return caller.client?._id === clientId ? { Clients: ownDocument(signedIn(caller)) } : {}
    return {
      Clients: db.Clients.find({ ...visibleClients(caller), _id: clientId }, OF_CLIENTS.inRecord(caller)).map(
        client => ({ ...client, ...emailStateOf(client) }),
      ),
    }
  },
})

function emailStateOf({ userId = '' }: Client): Partial<Client> {
  const user = db.Users.findOne(userId)
  if (!user) return { mayGetEmail: true }
  return {
    ...(user.unconfirmed && { isUnconfirmed: true }),
    ...(mayGetEmail(user) && { mayGetEmail: true }),
    ...(hasLostEmail(user) && { hasLostEmail: true }),
  }
}

const NOT_REMOVED = { removed: { $ne: true } }

const payerOrClient = (caller: Caller, clientId: string) =>
  formerPayer(caller, clientId) ?? ownClient(caller, clientId)

const teamIds = (caller: Caller) => membersOf(teamOf(caller))

function changeSubscription(
  caller: Caller,
  clientId: string,
  edit: (data: Client['subscriptionData']) => unknown,
) {
  db.Clients.change(
    managedClient(caller, clientId)._id,
    ({ subscriptionData }) => void edit(subscriptionData),
  )
}

/** Stores the limit for messages, unless the same limit applies already, for example by the settings of the team. */
function limitChat({ _id, subscriptionData }: Client, wanted: number) {
  const owner = db.Professionals.findOne(subscriptionData.professionalId)
  const known = chatLimitsOf(subscriptionData.configChat, owner)
  if (Number.isNaN(wanted) || wanted === known.numLimitChat) return
  const configChat = applyChatLimit(Math.max(-1, wanted), known)
  db.Clients.change(_id, client => (client.subscriptionData.configChat = configChat))
}

/** Throws if archiving the client would end payments, and the caller has no permission for that. */
function permitEndingPayments(caller: Caller, subscription: Client['subscriptionData']) {
  if (willBeCharged(subscription)) permitted(caller, 'accessPlanAndProducts')
}

function planArchiving(caller: Caller, { _id, subscriptionData }: Client, at: Date) {
  if (subscriptionData.archived) return
  permitEndingPayments(caller, subscriptionData)
  schedule({ kind: 'archiveClient', key: _id, at, payload: _id })
  db.Clients.change(_id, client => (client.subscriptionData.archivedAt = at))
}
