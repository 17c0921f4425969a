import type { CollectionName } from '@/both/collectionNames'
import type { ItemKind, Saved } from '@/both/contract/library'
import type { DocumentOf } from '@/both/documents'
import { isSame, mergeEdit, partsAlong, type Clash } from '@/both/edits'
import type { Table } from '@/both/tables'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { ownerOnly, teamOf } from '../../connection/rights'
import { db } from '../../store/store'
import { writeContent, type Content, type Fields } from './content'
import { nameOfCopy } from './copyName'
import {
  editableItem,
  envelopeFor,
  inLibrary,
  needsApproval,
  put,
  usableItem,
  waiting,
  waitingItem,
  type Item,
} from './items'

/** What sets one kind of item apart from the others. */
interface Rules<Document> extends Fields {
  /**
   * The `type` under which it waits for the owner's approval. Where there are several, each item has its own; without
   * one, nobody has to approve it.
   */
  waitsAs?: ItemKind | readonly ItemKind[]
  /** Sees what is about to be stored, and puts it right or refuses it. `before` a new item there is nothing. */
  check?: (item: Document, caller: Caller, before?: Document) => void
  /** Brings an older item into the layout that its editor sends, before both are compared. */
  today?: (item: Document) => Partial<Document>
  /** Puts right what was joined from two versions, without refusing it. */
  joined?: (item: Document, caller: Caller) => void
  /** Does what follows from a change of the library, where nothing stands `before` a new item and `after` a deleted one. */
  follow?: (caller: Caller, before?: Document, after?: Document) => void
}

/** These follow from the rest, or change with every save. */
const FOLLOWING = ['updatedAt', 'valuesPlan', 'energy', 'weeksCounter']

/**
 * The bodies of the methods for one kind of item. Where the owner approves what collaborators make, it waits in
 * `ItemsToValidate`, and the approved version stays in its place until the change is approved.
 */
export function libraryKind<Name extends CollectionName>(
  library: Name,
  { waitsAs = [], ...rules }: Rules<DocumentOf<Name>>,
) {
  const table = db[library] as unknown as Table<Item>
  const { check, today, joined, follow, ...fields } = rules as Rules<Item>
  const types = [waitsAs].flat()
  const mustWait = (caller: Caller) => types.length > 0 && needsApproval(caller)
  const inToday = (item: Item): Item => ({ ...structuredClone(item), ...today?.(item) })
  /** What has become the same by now takes nothing back any more. */
  const clashesOf = ({ clashes, ...item }: Item) => {
    const inForce = table.findOne(item._id)
    return (clashes as Clash['path'][] | undefined)?.filter(path => {
      const [one, other] = [item, inForce].map(version => partsAlong(version, path).at(-1))
      return one === undefined || !isSame(one, other)
    })
  }
  const submit = (caller: Caller, item: Item) =>
    put(waiting, {
      ...item,
      clashes: clashesOf(item),
      type: types.length > 1 ? item.type : types[0],
      validated: false,
      handedInAt: caller.role === 'collaborator' ? now() : item.handedInAt,
      replaces: !!table.findOne(item._id),
    })

  /** Whatever the content says, an item stays whose it is. */
  function edited(caller: Caller, item: Item, content: Content, start?: Content): Item {
    const { owner, team, public: isShared, removed } = item
    const draft = inToday(item)
    writeContent(draft, content, start, fields)
    check?.(draft, caller, item)
    return Object.assign(draft, { owner, team, public: isShared, removed, updatedAt: now() })
  }

  /** The version that waits takes over what it has not changed itself, or approving it would undo the edit. */
  function replace(caller: Caller, before: Item, after: Item) {
    put(table, after)
    const pending = waiting.findOne(before._id)
    if (!pending) return
    const clashes = [...((pending.clashes as Clash['path'][]) ?? [])]
    const item = mergeEdit(inToday(pending), inToday(before), after, ({ path, theirs }) => {
      if (!path.some(field => FOLLOWING.includes(field))) clashes.push(path)
      return theirs
    })
    joined?.(item, caller)
    put(waiting, { ...item, clashes: clashesOf({ ...item, clashes }) })
  }

  return {
    /** Puts a new item where it belongs, and tells its id and whether it waits. */
    add(caller: Caller, content: Content): Saved {
      const item: Item = { ...content, ...envelopeFor(caller) }
      check?.(item, caller)
      const waits = mustWait(caller)
      if (waits) submit(caller, item)
      else {
        table.insert(item)
        follow?.(caller, undefined, item)
      }
      return { _id: item._id, waits }
    },
    /** Where the change has to be approved, it goes on from the version that waits already. */
    update(caller: Caller, content: Content, _id: string, start?: Content): Saved {
      const item = editableItem(caller, table, _id)
      const waits = mustWait(caller)
      if (waits) submit(caller, edited(caller, waiting.findOne(_id) ?? item, content, start))
      else {
        const after = edited(caller, item, content, start)
        replace(caller, item, after)
        follow?.(caller, item, after)
      }
      return { _id, waits }
    },
    updateWaiting(caller: Caller, content: Content, _id: string, start?: Content) {
      submit(caller, edited(caller, waitingItem(caller, _id, types), content, start))
    },
    /** Puts what waits into the library, in the place of the version that stood there, if it is what was read. */
    approve(caller: Caller, _id: string, versionRead?: Date | null) {
      ownerOnly(caller)
      const read = waitingItem(caller, _id, types)
      const { validated: _, replaces: _replaces, clashes: _clashes, handedInAt, type, ...item } = read
      if (versionRead !== undefined && !isSame(handedInAt ?? null, versionRead)) {
        refuse(
          'handedInAgain',
          'Su autor lo ha cambiado mientras tanto. Revisa la última versión antes de aprobarla.',
        )
      }
      const before = table.findOne(_id)
      const after: Item = { ...item, ...(types.length > 1 && { type }), updatedAt: now() }
      joined?.(after, caller)
      waiting.remove(_id)
      put(table, after)
      follow?.(caller, before, after)
    },
    remove(caller: Caller, _id: string) {
      const item = editableItem(caller, table, _id)
      table.change(_id, draft => Object.assign(draft, { removed: true, updatedAt: now() }))
      waiting.remove(_id)
      follow?.(caller, item)
    },
    /** Gives the id of a copy that belongs to whoever makes it, also of what the platform shares. */
    copy(caller: Caller, _id: string, givenName?: string) {
      const original = usableItem(caller, table, _id)
      const others = table.find(inLibrary(teamOf(caller), true), { fields: { name: 1 } })
      const names = others.map(other => String(other.name))
      const name = givenName ?? nameOfCopy(String(original.name), names)
      const copy: Item = { ...original, name, ...envelopeFor(caller) }
      table.insert(copy)
      follow?.(caller, undefined, copy)
      return copy._id
    },
    /** One that the caller may use, also of what the platform shares. */
    get: (caller: Caller, _id: string) => usableItem(caller, table, _id) as unknown as DocumentOf<Name>,
  }
}
