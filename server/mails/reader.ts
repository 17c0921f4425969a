import type { Client } from '@/both/contract/clients'
import type { Language, Professional, User } from '@/both/contract/core'
import { languageOf } from '@/both/people'
import { db } from '../store/store'

/** In which language somebody is written to, and in whose name. */
interface Reader {
  language: Language
  business?: Professional
}

/** Until the own language of a client is known, it is that of the business. */
export function readerOf({ userId = '', settings, subscriptionData }: Client): Reader {
  const business = db.Professionals.findOne(subscriptionData.professionalId)
  const own = db.Users.findOne(userId)?.profile?.language ?? settings?.language
  return { language: own ?? languageOf(business), business }
}

export function readerOfAccount({ _id, profile }: User): Reader {
  const client = db.Clients.findOne({ userId: _id })
  return client ? readerOf(client) : { language: profile?.language ?? 'es' }
}
