import type { Client } from '@/both/contract/clients'
import { t } from '@/i18n'

export interface Person {
  _id: string
  name: string
}

export interface Named {
  /** Everybody but the people who are named. */
  allBut: boolean
  people: Person[]
}

/** Who of many is meant: by their names, or by the tags that they carry. */
export interface Choice extends Named {
  by: 'names' | 'tags'
  tags: string[]
  andOr: 'and' | 'or'
}

/** People to choose from, as a list shows them page by page. */
export interface ListedPeople {
  /** Those of the page who match the search. */
  clients: readonly Client[]
  /** How many match it, and how many there are altogether. */
  found: number
  all: number
  ready: boolean
  allLabel: string
  /** Whom they do not include. */
  allNote?: string
  nobodyLabel: string
  /** What is wrong with the choice. */
  error?: string | false
}

export const NOBODY: Choice = { by: 'names', allBut: false, people: [], tags: [], andOr: 'or' }

/** Of so many, and so many who carry the tags. */
export const countOf = ({ by, allBut, people }: Choice, all: number, tagged: number) => {
  if (by === 'tags') return tagged
  return allBut ? Math.max(0, all - people.length) : people.length
}

/** As calls take it: of the way that is not shown, nothing is sent. */
export const sentOf = ({ by, allBut, people, tags }: Choice) =>
  by === 'tags' ? { ids: [], allBut: false, tags } : { ids: people.map(({ _id }) => _id), allBut, tags: [] }

export const countText = (count: number) => {
  if (!count) return t('modals.multipleAsign.COUNTNONE')
  return count === 1 ? t('modals.multipleAsign.COUNTONE') : t('modals.multipleAsign.COUNT', { count })
}

/** So many are named in a question; the others are counted. */
export const NAMED = 4

/** The first of so many by name. */
export const namesText = (count: number, names: readonly string[], most = NAMED) => {
  const named = names.slice(0, most)
  const more = count - named.length
  return named.join(', ') + (more > 0 ? ` ${t('modals.multipleUnAssign.ANDMORE', { count: more })}` : '')
}

/** How many, and the first of them by name. */
export const peopleText = (count: number, names: readonly string[], most = NAMED) =>
  countText(count) + (names.length && most ? `: ${namesText(count, names, most)}` : '')
