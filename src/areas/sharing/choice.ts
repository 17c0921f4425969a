/**
 * The people that a user has selected from a long list: by name, as "all except", or by tags. Used by the pickers of
 * this folder, and by the dialogs that assign library items to clients.
 */
import type { Client } from '@/both/contract/clients'
import { t } from '@/i18n'

export interface Person {
  _id: string
  name: string
}

export interface NamedPeople {
  /** True: everybody except `people`. False: only `people`. */
  allBut: boolean
  people: Person[]
}

/** Selected people: by name, or by tags. */
export interface PeopleSelection extends NamedPeople {
  by: 'names' | 'tags'
  tags: string[]
  andOr: 'and' | 'or'
}

/** The loaded part of a long list of people, and the texts of this list. */
export interface ListedPeople {
  /** The loaded people who match the search. */
  clients: readonly Client[]
  /** `found` is the number of people who match the search, `all` the number without a search. */
  found: number
  all: number
  ready: boolean
  allLabel: string
  /** A note about people who are not included in "all". */
  allNote?: string
  nobodyLabel: string
  /** The error text of the selection. */
  error?: string | false
}

export const NOBODY: PeopleSelection = { by: 'names', allBut: false, people: [], tags: [], andOr: 'or' }

/**
 * Returns how many people are selected. `all` is the number of all people, `tagged` the number with the chosen tags.
 */
export const selectedCount = ({ by, allBut, people }: PeopleSelection, all: number, tagged: number) => {
  if (by === 'tags') return tagged
  return allBut ? Math.max(0, all - people.length) : people.length
}

/**
 * Converts the selection to arguments for the server. Tags are only sent if people are selected by tags, and ids only
 * if people are selected by name.
 */
export const selectionForServer = ({ by, allBut, people, tags }: PeopleSelection) =>
  by === 'tags' ? { ids: [], allBut: false, tags } : { ids: people.map(({ _id }) => _id), allBut, tags: [] }

export const countText = (count: number) => {
  if (!count) return t('modals.multipleAsign.COUNTNONE')
  return count === 1 ? t('modals.multipleAsign.COUNTONE') : t('modals.multipleAsign.COUNT', { count })
}

/** By default, `namesText` lists this many names. */
export const MAX_NAMES = 4

/** Returns the names of the first people in the list, followed by the number of further people. */
export const namesText = (count: number, names: readonly string[], most = MAX_NAMES) => {
  const named = names.slice(0, most)
  const more = count - named.length
  return named.join(', ') + (more > 0 ? ` ${t('modals.multipleUnAssign.ANDMORE', { count: more })}` : '')
}

/** Returns the number of people, followed by the names of the first people. */
export const peopleText = (count: number, names: readonly string[], most = MAX_NAMES) =>
  countText(count) + (names.length && most ? `: ${namesText(count, names, most)}` : '')
