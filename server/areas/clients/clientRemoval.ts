import type { Client } from '@/both/contract/clients'
import { revokeTokens } from '../accounts/accounts'
import { cancel } from '../../dueWork'
import { db } from '../../store/store'

/** Removes a client for good, with all that was written with and about them; what was paid stays in the books. */
export function removeClient({ _id, userId }: Client) {
  cancel('archiveClient', _id)
  for (const note of db.Notes.find({ clientId: _id })) db.Notes.remove(note._id)
  for (const { _id: id } of db.Conversations.find({ clientId: _id })) db.Conversations.remove(id)
  const messages = db.Messages.find({ $or: [{ 'from._id': _id }, { 'to._id': _id }] })
  for (const message of messages) db.Messages.remove(message._id)
  db.Clients.remove(_id)
  if (userId) removeAccount(userId)
}

function removeAccount(userId: string) {
  revokeTokens(userId)
  db.Passwords.remove(userId)
  db.Users.remove(userId)
}
