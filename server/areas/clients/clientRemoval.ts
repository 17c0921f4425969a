import { FILE_COLLECTIONS } from '@/both/collectionNames'
import type { Client } from '@/both/contract/clients'
import type { Selector } from '@/both/selector/types'
import { removeAccount } from '../accounts'
import { cancelFuturePlaces } from '../agenda'
import { updateUnreadMark } from '../chat'
import { removeReactions } from '../groups'
import { removeFile } from '../../http/files'
import { isUnverifiedAccount } from '../../mails/recipients'
import { db } from '../../store/store'
import { voidOpenInvoices } from '../payments'
import { removeRenewalsOf } from '../vouchers'
import { cancelArchiving } from './archiving'
import { storeCarersInInvoices } from './careTimes'

/** Deletes a client with everything that was written by and about the client. Invoices and receipts are kept. */
export function removeClient(client: Client) {
  const { _id, userId, personalData, subscriptionData } = client
  const { professionalId, stripeCustomer: customer } = subscriptionData
  if (customer) voidOpenInvoices({ customer })
  storeCarersInInvoices(client)
  cancelArchiving(_id)
  removeRenewalsOf(_id)
  cancelFuturePlaces(_id)
  const partners = db.Conversations.find({ clientId: _id }).flatMap(
    ({ professionalId }) => professionalId ?? [],
  )
  const tables = [
    ...[db.ActivityHistory, db.CalEvents, db.CalEventsNutrition, db.CareTimes],
    ...[db.ClientMeals, db.Conversations, db.Notes, db.RecentTasks],
  ]
  for (const table of tables) {
    for (const { _id: id } of table.find({ clientId: _id })) table.remove(id)
  }
  const messages = db.Messages.find({ $or: [{ 'from._id': _id }, { 'to._id': _id }] })
  for (const message of messages) db.Messages.remove(message._id)
  for (const post of db.CalEventsCommunity.find({ owner: _id })) db.CalEventsCommunity.remove(post._id)
  removeReactions(id => id === _id, { owner: professionalId })
  partners.forEach(updateUnreadMark)
  removeFiles(_id, userId)
  // Deletes the client's invitations, because their links would still give tags. If nobody has confirmed the email, the
  // invitations may be for another person, so they stay.
  const invited = { type: 'client', professionalId, email: personalData.email ?? '' }
  if (!isUnverifiedAccount(userId)) for (const { _id } of db.Guests.find(invited)) db.Guests.remove(_id)
  db.Clients.remove(_id)
  if (userId) removeAccount(userId)
}

/** Deletes the files that the client has uploaded, and those that others have uploaded for or about the client. */
function removeFiles(clientId: string, userId: string | undefined) {
  const ofClient: Selector[] = ['clientId', 'from', 'to'].map(field => ({ [`meta.${field}`]: clientId }))
  if (userId) ofClient.push({ userId })
  for (const collection of FILE_COLLECTIONS) {
    for (const { _id } of db[collection].find({ $or: ofClient })) removeFile(collection, _id)
  }
}
