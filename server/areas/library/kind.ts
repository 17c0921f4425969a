/**
 * Adds, changes, approves, copies and deletes items of the library. An area calls `libraryKind` for its kind of item,
 * such as exercises, and uses the returned functions as methods.
 *
 * The team's owner can choose to approve the work of collaborators. New and changed items of collaborators then wait in
 * `ItemsToValidate`. While a changed item waits, the library keeps the approved version. An item that the owner
 * discards is kept in `SentBack`, so that its author can continue with it.
 */
import type { CollectionName } from '@/both/collectionNames'
import type { ItemKind, Saved } from '@/both/contract/library'
import type { DocumentOf } from '@/both/documents'
import { isSame, mergeEdit, partsAlong, type Conflict } from '@/both/edits'
import type { Table } from '@/both/tables'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { ownerOnly, professionalSide, teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { countSameFields, writeContent, type Content, type Fields } from './content'
import { nameOfCopy } from './copyName'
import {
  editableItem,
  newItemFields,
  inLibrary,
  libraryTables,
  needsApproval,
  put,
  usableItem,
  waiting,
  waitingItem,
  type Item,
} from './items'
import { checkVersionRead, sendBack, sentBack } from './sentBack'

interface Rules<Document> extends Fields {
  /**
   * The `type` that items have while they wait for approval. If there are several types, each item already has one of
   * them. If `waitsAs` is missing, items need no approval.
   */
  waitsAs?: ItemKind | readonly ItemKind[]
  /** Checks an item before it is stored. May correct it, or throw. `before` is undefined for a new item. */
  check?: (item: Document, caller: Caller, before?: Document) => void
  /**
   * Returns the fields of an older item in the format that the editor sends. Called before an edit is compared with the
   * item.
   */
  toCurrentFormat?: (item: Document) => Partial<Document>
  /** Corrects an item after two versions were merged, and before an approved version is stored. Must not throw. */
  normalize?: (item: Document, caller: Caller) => void
  /** Runs after a change of the library. `before` is undefined for a new item, `after` for a deleted one. */
  afterChange?: (caller: Caller, before?: Document, after?: Document) => void
}

/**
 * Fields that the page or the server calculates, or that change with every save. Different values in these fields are
 * no conflict.
 */
const CALCULATED_FIELDS = ['updatedAt', 'valuesPlan', 'energy', 'weeksCounter']

/** Registers a kind of item, and returns the functions that its area uses as methods. */
export function libraryKind<Name extends CollectionName>(
  library: Name,
  { waitsAs = [], ...rules }: Rules<DocumentOf<Name>>,
) {
  const table = db[library] as unknown as Table<Item>
  libraryTables.set(library, table)
  const { check, toCurrentFormat, normalize, afterChange, ...fields } = rules as Rules<Item>
  const types = [waitsAs].flat()
  const mustWait = (caller: Caller) => types.length > 0 && needsApproval(caller)
  const inCurrentFormat = (item: Item): Item => ({ ...structuredClone(item), ...toCurrentFormat?.(item) })
  /**
   * Returns the conflicts between an item that waits for approval and the approved version. Leaves out solved
   * conflicts, in which both versions now have the same value.
   */
  const openConflicts = ({ clashes, ...item }: Item) => {
    const approved = table.findOne(item._id)
    return (clashes as Conflict['path'][] | undefined)?.filter(path => {
      const [one, other] = [item, approved].map(version => partsAlong(version, path).at(-1))
      return one === undefined || !isSame(one, other)
    })
  }
  const submit = (caller: Caller, item: Item) =>
    put(waiting, {
      ...item,
      clashes: openConflicts(item),
      type: types.length > 1 ? item.type : types[0],
      validated: false,
      handedInAt: caller.role === 'collaborator' ? now() : item.handedInAt,
      replaces: !!table.findOne(item._id),
    })

  /** Returns an item with an edit applied. An edit can never change the owner or the team of an item. */
  function editItem(caller: Caller, item: Item, content: Content, start?: Content): Item {
    const { owner, team, public: isShared, removed } = item
    const draft = inCurrentFormat(item)
    writeContent(draft, content, start, fields)
    check?.(draft, caller, item)
    return Object.assign(draft, { owner, team, public: isShared, removed, updatedAt: now() })
  }

  /**
   * Returns the version that the team's owner has discarded, if the caller has edited this version and not the approved
   * one. If both versions exist, the caller has edited the version that is more similar to `start`, the content before
   * the edit.
   */
  function returned(caller: Caller, _id: string, start?: Content) {
    const own = { team: teamOf(caller), owner: professionalSide(caller)._id }
    const item = sentBack.findOne({ _id, type: { $in: types }, ...own })
    const approved = table.findOne(_id)
    if (!item || !approved) return item
    const [one, other] = [item, approved].map(version =>
      countSameFields(inCurrentFormat(version), start ?? {}, fields),
    )
    return one! > other! ? item : undefined
  }

  /**
   * Submits a change for approval. Applies the change to the version that already waits for approval. If there is none,
   * applies it to the version that the caller has edited: the discarded or the approved one.
   */
  function submitEdit(caller: Caller, content: Content, _id: string, start?: Content) {
    const before = waiting.findOne(_id)
      ? waitingItem(caller, _id, types)
      : (returned(caller, _id, start) ?? editableItem(caller, table, _id))
    const item = editItem(caller, before, content, start)
    // If the item was deleted while the caller was editing it, the change becomes a new item.
    if (table.findOne(_id)?.removed) item._id = caller.newId()
    sentBack.remove(_id)
    submit(caller, item)
    return item._id
  }

  function replaceApproved(caller: Caller, before: Item, after: Item) {
    put(table, after)
    for (const versions of [waiting, sentBack]) mergeEditInto(versions, caller, before, after)
  }

  /**
   * After an edit of the approved version (from `before` to `after`), makes the same edit in a version that waits for
   * approval or was discarded (in `versions`). Otherwise, approving that version later would undo the edit.
   */
  function mergeEditInto(versions: Table<Item>, caller: Caller, before: Item, after: Item) {
    const pending = versions.findOne(before._id)
    if (!pending) return
    const clashes = [...((pending.clashes as Conflict['path'][]) ?? [])]
    const item = mergeEdit(inCurrentFormat(pending), inCurrentFormat(before), after, ({ path, theirs }) => {
      if (!path.some(field => CALCULATED_FIELDS.includes(field))) clashes.push(path)
      return theirs
    })
    normalize?.(item, caller)
    put(versions, { ...item, clashes: openConflicts({ ...item, clashes }) })
  }

  return {
    /**
     * Adds a new item to the library, or submits it for approval. Returns the item's id, and whether the item waits for
     * approval.
     */
    add(caller: Caller, content: Content): Saved {
      const item: Item = { ...content, ...newItemFields(caller) }
      check?.(item, caller)
      const waits = mustWait(caller)
      if (waits) submit(caller, item)
      else {
        table.insert(item)
        afterChange?.(caller, undefined, item)
      }
      return { _id: item._id, waits }
    },
    update(caller: Caller, content: Content, _id: string, start?: Content): Saved {
      if (mustWait(caller)) return { _id: submitEdit(caller, content, _id, start), waits: true }
      const item = editableItem(caller, table, _id)
      const after = editItem(caller, item, content, start)
      replaceApproved(caller, item, after)
      afterChange?.(caller, item, after)
      return { _id, waits: false }
    },
    updateWaiting(caller: Caller, content: Content, _id: string, start?: Content) {
      if (caller.role === 'collaborator') submitEdit(caller, content, _id, start)
      else submit(caller, editItem(caller, waitingItem(caller, _id, types), content, start))
    },
    /**
     * Moves a waiting item into the library, where it replaces the earlier version. Throws if the author has changed
     * the waiting item since the caller has read it.
     */
    approve(caller: Caller, _id: string, versionRead?: Date | null) {
      ownerOnly(caller)
      const read = waitingItem(caller, _id, types)
      const { validated: _, replaces: _replaces, clashes: _clashes, handedInAt: _at, type, ...item } = read
      checkVersionRead(read, versionRead)
      const before = table.findOne(_id)
      const after: Item = { ...item, ...(types.length > 1 && { type }), updatedAt: now() }
      normalize?.(after, caller)
      waiting.remove(_id)
      put(table, after)
      afterChange?.(caller, before, after)
    },
    /**
     * Deletes an item. If a changed version of it waits for approval, that version is sent back to its author. Throws
     * if the caller has not read the latest waiting version.
     */
    remove(caller: Caller, _id: string, versionRead?: Date | null) {
      const item = editableItem(caller, table, _id)
      const pending = waiting.findOne(_id)
      checkVersionRead(pending, versionRead)
      table.change(_id, draft => Object.assign(draft, { removed: true, updatedAt: now() }))
      if (pending) sendBack(caller, pending, 'deleted')
      afterChange?.(caller, item)
    },
    /**
     * Copies an item of the library or of the platform, and returns the id of the copy. The copy belongs to the caller.
     */
    copy(caller: Caller, _id: string, givenName?: string) {
      const original = usableItem(caller, table, _id)
      const others = table.find(inLibrary(teamOf(caller), true), { fields: { name: 1 } })
      const names = others.map(other => String(other.name))
      const name = givenName ?? nameOfCopy(caller, String(original.name), names)
      const copy: Item = { ...original, name, ...newItemFields(caller) }
      table.insert(copy)
      afterChange?.(caller, undefined, copy)
      return copy._id
    },
    /** Returns an item of the team's library or of the platform, or throws. */
    get: (caller: Caller, _id: string) => usableItem(caller, table, _id) as unknown as DocumentOf<Name>,
  }
}
