import { FILE_COLLECTIONS } from '@/both/collectionNames'
import type { FileDocument } from '@/both/contract/core'
import { compileSelector, type Selector } from '@/both/selector'
import type { Caller } from '../connection/caller'
import { inPlaceOfMember, presentCauser } from '../connection/causer'
import { refuse } from '../connection/refuse'
import { settings } from '../settings'
import { Index } from '../store/keys'
import type { TableName } from '../store/serverTables'
import { beforeCommit, db, type Change } from '../store/store'
import { onDue, schedule } from '../work/dueWork'
import { now } from '../time/clock'
import { removeFile } from './files'

type Named = { readonly _id: string }

/** Where the documents of a collection name files, and who may open these. */
export interface Naming {
  readonly table: TableName
  /** Indexed ones. */
  readonly paths: readonly string[]
  /** What matches no more names nothing any more. */
  readonly inForce: Selector
  readonly mayOpen: (caller: Caller, document: never) => boolean
  /** Whether the document really has a file there: what somebody has typed may read like the name of one. */
  readonly holdsFile: (document: never) => boolean
  /** Copies keep the files of what they are made from, where the writer may open them there. */
  readonly isCopied: boolean
  /** The professional id of whoever gives what is new there, also when a client's purchase brings it. */
  readonly givenBy: (document: never) => string | undefined
}

let namings: readonly Naming[] = []
/** Handed down by the areas, which know what they store. */
export const useNamings = (all: readonly Naming[]) => (namings = all)

/** Messages name pictures with their extension. */
const namesOf = ({ _id, extension }: FileDocument) => [_id, `${_id}.${extension}`]

const holdersOf = (file: FileDocument, { table, paths, inForce }: Naming) => {
  const isNamed = paths.map(path => ({ [path]: { $in: namesOf(file) } }))
  return db[table].find({ $and: [inForce, { $or: isNamed }] }) as readonly Named[]
}

/** Whoever has the address of these may open them: they stand on public pages, in mails, and in what many use. */
const OPEN = ['logo', 'profilePhoto', 'groupProfilePhoto', 'landingPhoto', 'exercisePhoto', 'recipePhoto']
export const isOpen = ({ _id, meta }: FileDocument) =>
  [...OPEN, 'liveSession'].includes(meta.type ?? '') || _id === settings.logoDefaultId

const isOpenBy = (caller: Caller, naming: Naming, documents: readonly Named[]) =>
  documents.some(each => naming.holdsFile(each as never) && naming.mayOpen(caller, each as never))

const isOwn = ({ userId }: { userId?: string }, file: FileDocument) => !!userId && file.userId === userId

/** What is not open to all opens by the rights of the documents that name it; what nobody names yet, to its sender. */
export function mayOpen(caller: Caller, file: FileDocument) {
  const holders = namings.map(naming => [naming, holdersOf(file, naming)] as const)
  if (holders.every(([, found]) => !found.length)) return isOwn(caller, file)
  return holders.some(([naming, found]) => isOpenBy(caller, naming, found))
}

const giverOf = ({ naming, before, after }: Renamed) => {
  const giver = before ? undefined : naming.givenBy(after as never)
  return giver ? db.Professionals.findOne(giver) : undefined
}

/** Whoever knows the name of a file must not open it by writing that name somewhere. */
function checkMayName(caller: Caller, name: string, renamed: Renamed, writtenNow: ReadonlySet<string>) {
  const { file } = fileNamed(name) ?? {}
  const giver = giverOf(renamed)
  if (!file || isOpen(file) || isOwn(caller, file) || (giver && isOwn(giver, file))) return
  const writers = giver ? [caller, inPlaceOfMember(giver)] : [caller]
  // What waits for its approval has the id of what it will replace.
  const stoodBefore = (naming: Naming) =>
    holdersOf(file, naming).filter(({ _id }) => !writtenNow.has(`${naming.table} ${_id}`))
  const isCopy = (naming: Naming) =>
    naming.isCopied && writers.some(writer => isOpenBy(writer, naming, stoodBefore(naming)))
  const isMade = renamed.naming.isCopied || !!giver
  if (!isMade || !namings.some(isCopy)) refuse('notFound', 'Este archivo ya no existe.')
}

/** They can be chosen again, stand in copies, or in mails that have gone out. */
const LASTING = ['logo', 'exercisePhoto', 'recipePhoto', 'liveSession']

const fileNamed = (name: string) => {
  const [id = ''] = name.split('.')
  const collection = FILE_COLLECTIONS.find(each => db[each].findOne(id))
  return collection && { collection, file: db[collection].findOne(id)! }
}

/** Drafts, and what waits on a device for its line, name their files late. */
const TIME_TO_NAME = 92 * 24 * 3_600_000

/** For a file of which nobody knows yet whether a document will name it. */
export const awaitName = (id: string) =>
  schedule({
    kind: 'removeUnnamed',
    key: id,
    at: new Date(now().getTime() + TIME_TO_NAME),
    payload: id,
  })
onDue<string>('removeUnnamed', id => removeIfLeft(id))

beforeCommit(changes => {
  for (const { collection, before, after } of changes) {
    if (!before && after && FILE_COLLECTIONS.some(name => name === collection)) awaitName(after._id)
  }
})

type Renamed = Change & { naming: Naming; added: string[]; left: string[] }

/** What the changes have done to the names of files. */
const renamedBy = (changes: readonly Change[]) =>
  namings.flatMap(naming => {
    const its = changes.filter(({ collection }) => collection === naming.table)
    if (!its.length) return []
    const isInForce = compileSelector(naming.inForce)
    const indexes = naming.paths.map(path => new Index(path))
    const namesIn = (document?: object) =>
      document ? indexes.flatMap(({ valuesIn }) => valuesIn(document)).map(String) : []
    return its.flatMap((change): Renamed | [] => {
      const [was, is] = [namesIn(change.before), namesIn(change.after)]
      if (!was.length && !is.length) return []
      const kept = change.after && isInForce(change.after) ? is : []
      const without = (names: string[], others: string[]) => names.filter(name => !others.includes(name))
      return { ...change, naming, added: without(is, was), left: without(was, kept) }
    })
  })

beforeCommit(changes => {
  const renamed = renamedBy(changes)
  const causer = presentCauser()
  const writing = renamed.filter(({ added }) => added.length)
  const writtenNow = new Set(writing.map(({ collection, after }) => `${collection} ${after!._id}`))
  const moved = new Set(renamed.flatMap(({ naming, left }) => (naming.isCopied ? left : [])))
  for (const each of causer ? writing : []) {
    const { naming, added, after } = each
    if (!naming.holdsFile(after as never)) continue
    for (const name of added)
      if (!naming.isCopied || !moved.has(name)) checkMayName(causer!, name, each, writtenNow)
  }
  // A picture that was replaced, taken back or deleted goes, unless it still stands somewhere else.
  for (const name of new Set(renamed.flatMap(({ left }) => left))) removeIfLeft(name)
})

function removeIfLeft(name: string) {
  const found = fileNamed(name)
  if (found && isLeft(found.file)) removeFile(found.collection, found.file._id)
}

export const isLeft = (file: FileDocument) =>
  !LASTING.includes(file.meta.type ?? '') &&
  file._id !== settings.logoDefaultId &&
  namings.every(naming => !holdersOf(file, naming).length)
