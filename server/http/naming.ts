import { FILE_COLLECTIONS } from '@/both/collectionNames'
import type { FileDocument } from '@/both/contract/core'
import { compileSelector, type Selector } from '@/both/selector'
import type { Caller } from '../connection/caller'
import { settings } from '../settings'
import { Index } from '../store/keys'
import type { TableName } from '../store/serverTables'
import { beforeCommit, db } from '../store/store'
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

/** What is not open to all opens by the rights of the documents that name it; what nobody names yet, to its sender. */
export function mayOpen(caller: Caller, file: FileDocument) {
  const holders = namings.map(naming => [naming, holdersOf(file, naming)] as const)
  if (holders.every(([, found]) => !found.length)) return !!caller.userId && file.userId === caller.userId
  return holders.some(([naming, found]) => found.some(document => naming.mayOpen(caller, document as never)))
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

// A picture that was replaced, taken back or deleted goes, unless it still stands somewhere else.
beforeCommit(changes => {
  const left = new Set<string>()
  for (const { table, paths, inForce } of namings) {
    const its = changes.filter(({ collection, before }) => collection === table && before)
    if (!its.length) continue
    const isInForce = compileSelector(inForce)
    for (const path of paths) {
      const { valuesIn } = new Index(path)
      for (const { before, after } of its) {
        const kept = after && isInForce(after) ? valuesIn(after) : []
        for (const name of valuesIn(before)) if (!kept.includes(name)) left.add(String(name))
      }
    }
  }
  for (const name of left) removeIfLeft(name)
})

function removeIfLeft(name: string) {
  const found = fileNamed(name)
  if (found && isLeft(found.file)) removeFile(found.collection, found.file._id)
}

export const isLeft = (file: FileDocument) =>
  !LASTING.includes(file.meta.type ?? '') &&
  file._id !== settings.logoDefaultId &&
  namings.every(naming => !holdersOf(file, naming).length)
