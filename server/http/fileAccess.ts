/**
 * Decides who may open a file, and when it is deleted. Documents refer to files by their ids. Everybody who may read
 * such a document may open its files, and a file to which no document refers any more is deleted. The areas list
 * all fields that contain such ids in `server/areas/files.ts`.
 */
import { FILE_COLLECTIONS, type FileCollectionName } from '@/both/collectionNames'
import type { FileDocument } from '@/both/contract/core'
import { compileSelector, type Selector } from '@/both/selector'
import type { Caller } from '../rights/caller'
import { callerForMember, currentCaller } from '../rights/currentCaller'
import { refuse } from '../rights/refuse'
import { settings } from '../settings'
import { Index } from '../store/keys'
import type { TableName } from '../store/serverTables'
import { db, type Change, type ChangeOf } from '../store/store'
import { onDue, schedule } from '../work/dueWork'
import { now } from '../time/clock'
import { removeFile } from './files'

type Named = { readonly _id: string }

/** Fields of a collection that contain the ids of files, and who may open these files. */
export interface FileReference {
  readonly table: TableName
  /** The paths of the fields that contain the ids. These paths must be indexed (`indexes.ts`). */
  readonly paths: readonly string[]
  /**
   * Selects the documents whose references are valid. Other documents, such as deleted messages, give no access to a
   * file, and do not prevent its deletion.
   */
  readonly inForce: Selector
  readonly mayOpen: (caller: Caller, document: never) => boolean
  /**
   * Whether the fields at `paths` contain the id of a file in this document. In a text message, for example, such a
   * field contains what the user has typed.
   */
  readonly holdsFile: (document: never) => boolean
  /**
   * Whether documents of this kind can be copied together with their files. The copy may refer to a file of the
   * original if the caller may open the file.
   */
  readonly isCopied: boolean
  /**
   * Returns the professional id of the trainer who has provided the files in a new document. The trainer is not always
   * the caller: a client's purchase can add a message of the trainer to the calendar.
   */
  readonly givenBy: (document: never) => string | undefined
}

let fileReferences: readonly FileReference[] = []
/**
 * Sets all references to files. `main.ts` calls this function once, because this folder must not import from
 * `server/areas`, which defines the references.
 */
export const setFileReferences = (all: readonly FileReference[]) => (fileReferences = all)

/** Returns the texts by which documents refer to a file. Messages refer to pictures by id and extension. */
const namesOf = ({ _id, extension }: FileDocument) => [_id, `${_id}.${extension}`]

const holdersOf = (file: FileDocument, { table, paths, inForce, holdsFile }: FileReference) => {
  const isNamed = paths.map(path => ({ [path]: { $in: namesOf(file) } }))
  const found = db[table].find({ $and: [inForce, { $or: isNamed }] }) as readonly Named[]
  return found.filter(each => holdsFile(each as never))
}

/**
 * Types of files that everybody who knows the address may open. These files are used on public pages, in mails, and by
 * many people.
 */
const OPEN_TYPES = [
  'logo',
  'profilePhoto',
  'groupProfilePhoto',
  'landingPhoto',
  'exercisePhoto',
  'recipePhoto',
]
export const isOpen = ({ _id, meta }: FileDocument) =>
  [...OPEN_TYPES, 'liveSession'].includes(meta.type ?? '') || _id === settings.logoDefaultId

const mayOpenThrough = (caller: Caller, reference: FileReference, documents: readonly Named[]) =>
  documents.some(each => reference.mayOpen(caller, each as never))

const isOwn = ({ userId }: { userId?: string }, file: FileDocument) => !!userId && file.userId === userId

/**
 * Whether the caller may open the file. For this, the caller must be allowed to read at least one document that refers
 * to the file. If there is no such document, only the user who has uploaded the file may open it.
 */
export function mayOpen(caller: Caller, file: FileDocument) {
  const holders = fileReferences.map(reference => [reference, holdersOf(file, reference)] as const)
  if (holders.every(([, found]) => !found.length)) return isOwn(caller, file)
  return holders.some(([reference, found]) => mayOpenThrough(caller, reference, found))
}

const giverOf = ({ reference, before, after }: ReferenceChange) => {
  const giver = before ? undefined : reference.givenBy(after as never)
  return giver ? db.Professionals.findOne(giver) : undefined
}

/**
 * Refuses to store the id of a file that the caller may not open. Otherwise, anybody who knows the id could get access
 * to the file by writing the id into a document of their own.
 */
function checkMayReference(
  caller: Caller,
  name: string,
  renamed: ReferenceChange,
  writtenNow: ReadonlySet<string>,
) {
  const { file } = findFile(name) ?? {}
  const giver = giverOf(renamed)
  if (!file || isOpen(file) || isOwn(caller, file) || (giver && isOwn(giver, file))) return
  const writers = giver ? [caller, callerForMember(giver)] : [caller]
  // The keys in `writtenNow` contain the collection, because an item that waits for approval can have the same id as an
  // item in the library.
  const holdersBefore = (reference: FileReference) =>
    holdersOf(file, reference).filter(({ _id }) => !writtenNow.has(`${reference.table} ${_id}`))
  const isCopy = (reference: FileReference) =>
    reference.isCopied && writers.some(writer => mayOpenThrough(writer, reference, holdersBefore(reference)))
  const isMade = renamed.reference.isCopied || !!giver
  if (!isMade || !fileReferences.some(isCopy)) refuse('notFound')
}

/**
 * Types of files that are never deleted automatically, because users can choose them again, or because copies and sent
 * mails contain them.
 */
const PERMANENT_TYPES = ['logo', 'exercisePhoto', 'recipePhoto', 'liveSession']

const findFile = (name: string) => {
  const [id = ''] = name.split('.')
  const collection = FILE_COLLECTIONS.find(each => db[each].findOne(id))
  return collection && { collection, file: db[collection].findOne(id)! }
}

/**
 * In ms. An uploaded file is kept for this long without a document that refers to it. The document may still be a
 * draft, or wait on an offline device.
 */
const LONGEST_UNREFERENCED = 92 * 24 * 3_600_000

/** Plans the deletion of a file. The file stays if a document refers to it at that time. */
export const deleteIfUnused = (id: string) =>
  schedule({
    kind: 'removeUnnamed',
    key: id,
    at: new Date(now().getTime() + LONGEST_UNREFERENCED),
    payload: id,
  })
onDue<string>('removeUnnamed', id => removeIfUnreferenced(id))

/** Plans the deletion of new files, in case no document will refer to them. */
export function deleteNewFilesIfUnused(changes: readonly ChangeOf<FileCollectionName>[]) {
  for (const { before, after } of changes) if (!before && after) deleteIfUnused(after._id)
}

type ReferenceChange = Change & { reference: FileReference; added: string[]; left: string[] }

/** For each change, returns the ids of files that were added to the document, and those that were removed from it. */
const referenceChanges = (changes: readonly Change[]) =>
  fileReferences.flatMap(reference => {
    const ownChanges = changes.filter(({ collection }) => collection === reference.table)
    if (!ownChanges.length) return []
    const isInForce = compileSelector(reference.inForce)
    const indexes = reference.paths.map(path => new Index(path))
    const namesIn = (document?: object) =>
      document ? indexes.flatMap(({ valuesIn }) => valuesIn(document)).map(String) : []
    return ownChanges.flatMap((change): ReferenceChange | [] => {
      const [was, is] = [namesIn(change.before), namesIn(change.after)]
      if (!was.length && !is.length) return []
      const namesInForce = change.after && isInForce(change.after) ? is : []
      const without = (names: string[], others: string[]) => names.filter(name => !others.includes(name))
      return { ...change, reference, added: without(is, was), left: without(was, namesInForce) }
    })
  })

/** Refuses references to files that the caller may not open, and deletes files that were replaced or removed. */
export function checkAndDeleteFiles(changes: readonly Change[]) {
  const renamed = referenceChanges(changes)
  const causer = currentCaller()
  const writing = renamed.filter(({ added }) => added.length)
  const writtenNow = new Set(writing.map(({ collection, after }) => `${collection} ${after!._id}`))
  const moved = new Set(renamed.flatMap(({ reference, left }) => (reference.isCopied ? left : [])))
  for (const each of causer ? writing : []) {
    const { reference, added, after } = each
    if (!reference.holdsFile(after as never)) continue
    for (const name of added)
      if (!reference.isCopied || !moved.has(name)) checkMayReference(causer!, name, each, writtenNow)
  }
  // Deletes files that were replaced or removed, unless another document still refers to them.
  for (const name of new Set(renamed.flatMap(({ left }) => left))) removeIfUnreferenced(name)
}

function removeIfUnreferenced(name: string) {
  const found = findFile(name)
  if (found && isUnreferenced(found.file)) removeFile(found.collection, found.file._id)
}

export const isUnreferenced = (file: FileDocument) =>
  !PERMANENT_TYPES.includes(file.meta.type ?? '') &&
  file._id !== settings.logoDefaultId &&
  fileReferences.every(reference => !holdersOf(file, reference).length)
