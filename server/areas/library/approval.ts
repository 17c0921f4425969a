import type { ItemKind, Saved } from '@/both/contract/library'
import type { DocumentOf } from '@/both/documents'
import { mergeEdit } from '@/both/edits'
import { mayEditItem } from '@/both/libraryRules'
import { fullName } from '@/both/people'
import type { Selector } from '@/both/selector/types'
import type { Table } from '@/both/tables'
import { now } from '../../clock'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { ownerOnly, professionalSide, teamOf } from '../../connection/rights'
import { db } from '../../store/store'

// The way of every kind of item into the library. Where the owner approves what collaborators make, it waits in
// `ItemsToValidate`, and the approved version stays in its place until the change is approved.

/** The libraries, with the kind that their items have while they wait. A food has its own. */
const KINDS = {
  Exercises: 'exercises',
  Workouts: 'workouts',
  VideoSessions: 'videoSessions',
  Recipes: 'recipes',
  Food: undefined,
  NutritionPlans: 'nutritionPlans',
  FilesForClients: 'Documents',
  Programs: 'programs',
} as const satisfies Record<string, ItemKind | undefined>
export type Library = keyof typeof KINDS

interface Item {
  _id: string
  owner?: string
  team?: string
  public?: boolean
  removed?: boolean
  type?: ItemKind
  updatedAt?: Date
}
const tableOf = (library: Library) => db[library] as unknown as Table<Item>
const waiting = db.ItemsToValidate as Table<Item>

/** What stands in the team's library; `shared` adds what the platform offers to all. */
export const inLibrary = (team: string, shared = false): Selector => ({
  removed: { $ne: true },
  ...(shared ? { $or: [{ team }, { public: true }] } : { team, public: { $ne: true } }),
})

const SETTING = { fields: { 'preferences.colab.validateContent': 1 } } as const
const needsApproval = (caller: Caller) =>
  caller.role === 'collaborator' &&
  !!db.Professionals.findOne(teamOf(caller), SETTING)?.preferences?.colab?.validateContent

/** Puts a new item where it belongs, and tells its id and whether it waits. */
export function addToLibrary(caller: Caller, library: Library, content: object): Saved {
  const item: Item = { ...content, ...newItem(caller) }
  const waits = needsApproval(caller)
  if (waits) submit(library, item)
  else tableOf(library).insert(item)
  return { _id: item._id, waits }
}

/** Gives the id of a copy that belongs to whoever makes it, also of what the platform shares. */
export function copyInLibrary(caller: Caller, library: Library, _id: string) {
  const original = tableOf(library).findOne({ _id, ...inLibrary(teamOf(caller), true) })
  if (!original) return refuse('notFound', 'Esto ya no está en la biblioteca.')
  const { name } = original as Item & { name: string }
  return tableOf(library).insert({
    ...original,
    ...{ name: `${name} - copia` },
    ...newItem(caller),
  })
}

const newItem = (caller: Caller) => {
  const author = professionalSide(caller)
  return {
    ...{ _id: caller.newId(), owner: author._id, ownerName: fullName(author), team: teamOf(caller) },
    ...{ public: false, removed: false, createdAt: now(), updatedAt: now() },
  }
}

const put = (table: Table<Item>, item: Item) => {
  table.remove(item._id)
  table.insert(item)
}
const submit = (library: Library, item: Item) =>
  put(waiting, { ...item, type: KINDS[library] ?? item.type, validated: false } as Item)

/** An item that the caller may change: the author and the team's owner may, and nobody what the platform shares. */
export function editableItem<L extends Library>(caller: Caller, library: L, _id: string) {
  const item = tableOf(library).findOne({ _id, ...inLibrary(teamOf(caller), true) })
  if (!item) return refuse('notFound', 'Esto ya no está en la biblioteca.')
  if (!mayEditItem(item, professionalSide(caller))) {
    refuse('notAllowed', 'Solo quien lo creó y el propietario del equipo pueden cambiarlo.')
  }
  return item as unknown as DocumentOf<L>
}

type Edit<L extends Library> = (draft: DocumentOf<L>) => void

/** Whatever the content says, an item stays whose it is. */
const edited = <L extends Library>(item: Item, edit: Edit<L>) => {
  const { owner, team, public: isShared, removed } = item
  const draft = structuredClone(item)
  edit(draft as unknown as DocumentOf<L>)
  return Object.assign(draft, { owner, team, public: isShared, removed, updatedAt: now() })
}

/** Changes an item of the library; where it has to be approved, `edit` gets the version that waits already. */
export function changeInLibrary<L extends Library>(
  caller: Caller,
  library: L,
  _id: string,
  edit: Edit<L>,
): Saved {
  const item = editableItem(caller, library, _id) as unknown as Item
  const waits = needsApproval(caller)
  if (waits) submit(library, edited(waiting.findOne(_id) ?? item, edit))
  else replace(library, item, edited(item, edit))
  return { _id, waits }
}

/** The version that waits takes over what it has not changed itself, or approving it would undo the edit. */
function replace(library: Library, before: Item, after: Item) {
  put(tableOf(library), after)
  const pending = waiting.findOne(before._id)
  if (pending)
    put(
      waiting,
      mergeEdit(pending, before, after, ({ theirs }) => theirs),
    )
}

/** An item that waits, for whoever has handed it in and for the owner. */
function waitingItem(caller: Caller, _id: string, library?: Library) {
  const item = waiting.findOne({ _id, team: teamOf(caller) })
  const isMeant = item && (!library || libraryOf(item) === library)
  return isMeant && mayEditItem(item, professionalSide(caller))
    ? item
    : refuse('notFound', 'Esto ya no está pendiente de aprobación.')
}
const libraryOf = ({ type }: Item) =>
  (Object.keys(KINDS) as Library[]).find(library => KINDS[library] === type) ?? 'Food'

export function changeWaiting<L extends Library>(caller: Caller, library: L, _id: string, edit: Edit<L>) {
  submit(library, edited(waitingItem(caller, _id, library), edit))
}

/** Puts what waits into the library, in the place of the version that stood there. */
export function approve(caller: Caller, library: Library, _id: string) {
  ownerOnly(caller)
  const { validated: _, type, ...item } = waitingItem(caller, _id, library) as Item & { validated: boolean }
  waiting.remove(_id)
  put(tableOf(library), { ...item, ...(library === 'Food' && { type }), updatedAt: now() })
}

export const reject = (caller: Caller, _id: string) => void waiting.remove(waitingItem(caller, _id)._id)

export function removeFromLibrary(caller: Caller, library: Library, _id: string) {
  editableItem(caller, library, _id)
  tableOf(library).change(_id, draft => Object.assign(draft, { removed: true, updatedAt: now() }))
  waiting.remove(_id)
}
