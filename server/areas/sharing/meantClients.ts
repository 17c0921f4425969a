import type { Audience, Client } from '@/both/contract/clients'
import type { Selector } from '@/both/selector/types'
import type { Caller } from '../../connection/caller'
import { teamOf, visibleClients } from '../../connection/rights'
import { db } from '../../store/store'
import { NO_EXAMPLE, NOT_ARCHIVED } from './clientQuery'

const NOBODY: Selector = { _id: { $in: [] } }

/** Screens know a tag by its id or by its name. */
const byTags = (teamId: string, tags: readonly string[], andOr: 'and' | 'or'): Selector => {
  if (!tags.length) return NOBODY
  const known = db.Tags.find({ _id: { $in: tags }, professionalId: teamId })
  const names = tags.map(tag => known.find(({ _id }) => _id === tag)?.name ?? tag)
  return { tags: andOr === 'and' ? { $all: names } : { $in: names } }
}

/** Examples are meant only by their names. */
export const meantSelector = (teamId: string, audience: Audience): Selector => {
  if ('clients' in audience) return { _id: { $in: audience.clients } }
  if ('allBut' in audience) return { _id: { $nin: audience.allBut }, ...NO_EXAMPLE }
  return { ...byTags(teamId, audience.tags, audience.andOr), ...NO_EXAMPLE }
}

/**
 * Whom something for several clients is meant for. Only the caller's own clients, and no archived ones, whoever was
 * named.
 */
export const meantClients = (caller: Caller, audience: Audience): readonly Client[] =>
  db.Clients.find({ $and: [visibleClients(caller), NOT_ARCHIVED, meantSelector(teamOf(caller), audience)] })
