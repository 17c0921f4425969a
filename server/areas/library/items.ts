import type { ItemKind } from '@/both/contract/library'
import { mayEditItem } from '@/both/libraryRules'
import { fullName } from '@/both/people'
import type { Selector } from '@/both/selector/types'
import type { Table } from '@/both/tables'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { isPermitted, professionalSide, teamOf } from '../../connection/rights'
import type { TableName } from '../../store/serverTables'
import { db } from '../../store/store'

/** What all items have in common, whatever their kind. */
export interface Item {
  [field: string]: unknown
  _id: string
  owner?: string
  team?: string
  public?: boolean
  removed?: boolean
  type?: ItemKind
  updatedAt?: Date
  handedInAt?: Date
}

/** What stands in the team's library; `shared` adds what the platform offers to all. */
export const inLibrary = (team: string, shared = false): Selector => ({
  removed: { $ne: true },
  ...(shared ? { $or: [{ team }, { public: true }] } : { team, public: { $ne: true } }),
})

/**
 * What of it the caller finds in lists: all, or where the owner keeps the others' work back, what the caller has made.
 * What uses an item of somebody else's still works.
 */
export function inLists(caller: Caller, shared = false): Selector {
  const all = inLibrary(teamOf(caller), shared)
  if (isPermitted(caller, 'contentAccess')) return all
  return { $and: [all, { $or: [{ owner: professionalSide(caller)._id }, { public: true }] }] }
}

/** An item that the caller may use, also of what the platform shares. */
export const usableItem = (caller: Caller, table: Table<Item>, _id: string) =>
  table.findOne({ _id, ...inLibrary(teamOf(caller), true) }) ??
  refuse('notFound', 'Esto ya no está en la biblioteca.')

/** An item that the caller may change: the author and the team's owner may, and nobody what the platform shares. */
export function editableItem(caller: Caller, table: Table<Item>, _id: string) {
  const item = usableItem(caller, table, _id)
  return mayEditItem(item, professionalSide(caller))
    ? item
    : refuse('notAllowed', 'Solo quien lo creó y el propietario del equipo pueden cambiarlo.')
}

/** What the server writes into a new item. */
export const envelopeFor = (caller: Caller) => {
  const author = professionalSide(caller)
  return {
    ...{ _id: caller.newId(), owner: author._id, ownerName: fullName(author), team: teamOf(caller) },
    ...{ public: false, removed: false, createdAt: now(), updatedAt: now() },
  }
}

/** In the place of the version that stands there. */
export const put = (table: Table<Item>, item: Item) => {
  table.remove(item._id)
  table.insert(item)
}

export const waiting = db.ItemsToValidate as unknown as Table<Item>

/** Where what a team has made for its library stands; `libraryKind` adds the table of each kind. */
export const libraryTables = new Map<TableName, Table<Item>>([['ItemsToValidate', waiting]])

const SETTING = { fields: { 'preferences.colab.validateContent': 1 } } as const
export const needsApproval = (caller: Caller) =>
  caller.role === 'collaborator' &&
  !!db.Professionals.findOne(teamOf(caller), SETTING)?.preferences?.colab?.validateContent

/** What waits: the owner sees all of it, everybody else what they have handed in. */
export const waitingFor = (caller: Caller): Selector => {
  const [{ _id }, team] = [professionalSide(caller), teamOf(caller)]
  return { team, ...(_id !== team && { owner: _id }) }
}

/** An item that waits, for whoever has handed it in and for the owner. */
export function waitingItem(caller: Caller, _id: string, types?: readonly ItemKind[]) {
  const item = waiting.findOne({ _id, team: teamOf(caller), ...(types && { type: { $in: types } }) })
  return item && mayEditItem(item, professionalSide(caller))
    ? item
    : refuse('notFound', 'Esto ya no está pendiente de aprobación.')
}

/** The ids of the pictures that items show. */
export const picturesOf = (items: readonly { readonly images?: readonly string[] | false }[]) =>
  items.flatMap(({ images }) => images || [])
