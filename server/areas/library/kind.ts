import type { CollectionName } from '@/both/collectionNames'
import type { ItemKind, Saved } from '@/both/contract/library'
import type { DocumentOf } from '@/both/documents'
import { isSame, mergeEdit, partsAlong, type Clash } from '@/both/edits'
import type { Table } from '@/both/tables'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { ownerOnly, professionalSide, teamOf } from '../../connection/rights'
import { db } from '../../store/store'
import { likeness, writeContent, type Content, type Fields } from './content'
import { nameOfCopy } from './copyName'
import {
  editableItem,
  envelopeFor,
  inLibrary,
  libraryTables,
  needsApproval,
  put,
  usableItem,
  waiting,
  waitingItem,
  type Item,
} from './items'
import { checkRead, sendBack, sentBack } from './sentBack'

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
  libraryTables.set(library, table)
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

  /** What somebody was editing when it was sent back; nothing where the edit has begun with the approved version. */
  function returned(caller: Caller, _id: string, start?: Content) {
    const own = { team: teamOf(caller), owner: professionalSide(caller)._id }
    const item = sentBack.findOne({ _id, type: { $in: types }, ...own })
    const approved = table.findOne(_id)
    if (!item || !approved) return item
    const [one, other] = [item, approved].map(version => likeness(inToday(version), start ?? {}, fields))
    return one! > other! ? item : undefined
  }

  /** Hands in a change. It goes on from the version that waits already, or from the one that was sent back since. */
  function handIn(caller: Caller, content: Content, _id: string, start?: Content) {
    const before = waiting.findOne(_id)
      ? waitingItem(caller, _id, types)
      : (returned(caller, _id, start) ?? editableItem(caller, table, _id))
    const item = edited(caller, before, content, start)
    // What was deleted comes back as something new.
    if (table.findOne(_id)?.removed) item._id = caller.newId()
    sentBack.remove(_id)
    submit(caller, item)
    return item._id
  }

  function replace(caller: Caller, before: Item, after: Item) {
    put(table, after)
    for (const versions of [waiting, sentBack]) joinInto(versions, caller, before, after)
  }

  /** The version that waits takes over what it has not changed itself, or approving it would undo the edit. */
  function joinInto(versions: Table<Item>, caller: Caller, before: Item, after: Item) {
    const pending = versions.findOne(before._id)
    if (!pending) return
    const clashes = [...((pending.clashes as Clash['path'][]) ?? [])]
    const item = mergeEdit(inToday(pending), inToday(before), after, ({ path, theirs }) => {
      if (!path.some(field => FOLLOWING.includes(field))) clashes.push(path)
      return theirs
    })
    joined?.(item, caller)
    put(versions, { ...item, clashes: clashesOf({ ...item, clashes }) })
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
    update(caller: Caller, content: Content, _id: string, start?: Content): Saved {
      if (mustWait(caller)) return { _id: handIn(caller, content, _id, start), waits: true }
      const item = editableItem(caller, table, _id)
      const after = edited(caller, item, content, start)
      replace(caller, item, after)
      follow?.(caller, item, after)
      return { _id, waits: false }
    },
    updateWaiting(caller: Caller, content: Content, _id: string, start?: Content) {
      if (caller.role === 'collaborator') handIn(caller, content, _id, start)
      else submit(caller, edited(caller, waitingItem(caller, _id, types), content, start))
    },
    /** Puts what waits into the library, in the place of the version that stood there, if it is what was read. */
    approve(caller: Caller, _id: string, versionRead?: Date | null) {
      ownerOnly(caller)
      const read = waitingItem(caller, _id, types)
      const { validated: _, replaces: _replaces, clashes: _clashes, handedInAt: _at, type, ...item } = read
      checkRead(read, versionRead)
      const before = table.findOne(_id)
      const after: Item = { ...item, ...(types.length > 1 && { type }), updatedAt: now() }
      joined?.(after, caller)
      waiting.remove(_id)
      put(table, after)
      follow?.(caller, before, after)
    },
    /** With it goes a changed version that waits, if the caller knows of it. */
    remove(caller: Caller, _id: string, versionRead?: Date | null) {
      const item = editableItem(caller, table, _id)
      const pending = waiting.findOne(_id)
      checkRead(pending, versionRead)
      table.change(_id, draft => Object.assign(draft, { removed: true, updatedAt: now() }))
      if (pending) sendBack(caller, pending, 'deleted')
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
