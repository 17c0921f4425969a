import type { ItemKind } from '@/both/contract/library'
import { mayEditItem } from '@/both/libraryRules'
import { fullName } from '@/both/people'
import type { Selector } from '@/both/selector/types'
import type { Table } from '@/both/tables'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { refuse } from '../../rights/refuse'
import { isPermitted, professionalSide, teamOf } from '../../rights/rights'
import type { TableName } from '../../store/serverTables'
import { db } from '../../store/store'

/** The fields that all kinds of items have. */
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

/**
 * Selects the items in a team's library. With `shared`, also selects the items that the platform offers to all teams.
 */
export const inLibrary = (team: string, shared = false): Selector => ({
  removed: { $ne: true },
  ...(shared ? { $or: [{ team }, { public: true }] } : { team, public: { $ne: true } }),
})

/**
 * Selects the items that the caller sees in lists. Without the permission `contentAccess`, collaborators only see their
 * own items and the items of the platform. Plans and programs that use a hidden item still work.
 */
export function inLists(caller: Caller, shared = false): Selector {
  const all = inLibrary(teamOf(caller), shared)
  if (isPermitted(caller, 'contentAccess')) return all
  return { $and: [all, { $or: [{ owner: professionalSide(caller)._id }, { public: true }] }] }
}

/** Returns an item of the team's library or of the platform, or throws. */
export const usableItem = (caller: Caller, table: Table<Item>, _id: string) =>
  table.findOne({ _id, ...inLibrary(teamOf(caller), true) }) ?? refuse('notFound')

/**
 * Returns an item that the caller may change, or throws. Only the author and the team's owner may change an item. Items
 * of the platform cannot be changed.
 */
export function editableItem(caller: Caller, table: Table<Item>, _id: string) {
  const item = usableItem(caller, table, _id)
  return mayEditItem(item, professionalSide(caller)) ? item : refuse('notAllowed')
}

/** Returns the fields that the server sets in a new item. */
export const newItemFields = (caller: Caller) => {
  const author = professionalSide(caller)
  return {
    _id: caller.newId(),
    owner: author._id,
    ownerName: fullName(author),
    team: teamOf(caller),
    public: false,
    removed: false,
    createdAt: now(),
    updatedAt: now(),
  }
}

/** Adds an item, or replaces the stored version. */
export const put = (table: Table<Item>, item: Item) => {
  table.remove(item._id)
  table.insert(item)
}

/** The items of all kinds that wait for approval. */
export const waiting = db.ItemsToValidate as unknown as Table<Item>

/** The tables that contain items of libraries. `libraryKind` adds the table of each kind. */
export const libraryTables = new Map<TableName, Table<Item>>([['ItemsToValidate', waiting]])

const SETTING = { fields: { 'preferences.colab.validateContent': 1 } } as const
/** Whether the team's owner has to approve what the caller adds or changes. */
export const needsApproval = (caller: Caller) =>
  caller.role === 'collaborator' &&
  !!db.Professionals.findOne(teamOf(caller), SETTING)?.preferences?.colab?.validateContent

/**
 * Selects the items that wait for approval and that the caller may see. The team's owner sees all of them,
 * collaborators only their own.
 */
export const inApprovalQueue = (caller: Caller): Selector => {
  const [{ _id }, team] = [professionalSide(caller), teamOf(caller)]
  return { team, ...(_id !== team && { owner: _id }) }
}

/** Returns an item that waits for approval, or throws. Only its author and the team's owner may use it. */
export function waitingItem(caller: Caller, _id: string, types?: readonly ItemKind[]) {
  const item = waiting.findOne({ _id, team: teamOf(caller), ...(types && { type: { $in: types } }) })
  return item && mayEditItem(item, professionalSide(caller)) ? item : refuse('notFound')
}

/** Returns the ids of the pictures of these items. */
export const picturesOf = (items: readonly { readonly images?: readonly string[] | false }[]) =>
  items.flatMap(({ images }) => images || [])
