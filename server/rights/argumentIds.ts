/**
 * Checks the ids in the arguments of every call by a team member. The caller must be allowed to see the documents with
 * these ids. Ids of deleted documents are only accepted where a stored document already contains them. The contract
 * marks arguments with ids by `idOf`, `copiedFrom` and `keyOf`. The rules for each collection are in
 * `server/areas/nameable.ts`.
 */
import { z } from 'zod'
import type { CollectionName } from '@/both/collectionNames'
import { isRecord } from '@/both/frozen'
import type { Selector } from '@/both/selector/types'
import type { Table } from '@/both/tables'
import type { TableName } from '../store/serverTables'
import { db, type Change } from '../store/store'
import type { Caller } from './caller'
import { currentCaller } from './currentCaller'
import { refuse } from './refuse'
import { isProfessionalSide } from './rights'

type Stored = { readonly _id: string }
/**
 * The rule for one collection: which of its documents team members may refer to in the arguments of their calls. If a
 * collection has no rule, each method checks the ids.
 */
interface Rule {
  readonly isSeen?: (caller: Caller, document: never) => boolean
  /**
   * Selects the documents that users can choose. Other ids are only accepted where a stored document already contains
   * them.
   */
  readonly offered?: (caller: Caller) => Selector
  /** The code of the error if the caller has chosen a document that cannot be chosen any more. */
  readonly gone?: string
}
export type Nameable = { readonly [Name in CollectionName]?: Rule }
let nameable: Nameable = {}
/**
 * Sets the rules for all collections. `main.ts` calls this function once, because this folder must not import from
 * `server/areas`, which defines the rules.
 */
export const setNameable = (all: Nameable) => (nameable = all)

/** An id in the arguments, or another text that identifies a document, such as an email. */
interface NamedId {
  /** Where to look for the document: the possible collections, and the field that contains `value`. */
  readonly places: readonly { collection: CollectionName; field: string; isCopied?: boolean }[]
  readonly value: string
  /** The name of the field that contains the id. Empty if the id itself is an argument. */
  readonly key: string
}
type Find = (value: unknown, key: string) => readonly NamedId[]
/** A schema of any type. Each type has only some of these parts. */
export type Known = z.ZodType & {
  def: {
    innerType: Known
    element: Known
    items: Known[]
    keyType: Known
    valueType: Known
    shape: Record<string, Known>
    options: Known[]
    discriminator?: string
  }
}

const cachedFinders = new WeakMap<z.ZodType, { find?: Find }>()
/**
 * Returns a function that finds the ids in values of this schema. Returns undefined if the schema has no fields for
 * ids, so that long workouts and meals need not be searched.
 */
function finderOf(schema: z.ZodType) {
  const { find } = cachedFinders.get(schema) ?? { find: createFinder(schema as Known) }
  cachedFinders.set(schema, { find })
  return find
}

const inner = ({ def }: Known) => finderOf(def.innerType)
const finders: { readonly [type: string]: (schema: Known) => Find | undefined } = {
  optional: inner,
  nullable: inner,
  default: inner,
  array({ def }) {
    const find = finderOf(def.element)
    return find && ((value, key) => (Array.isArray(value) ? value.flatMap(each => find(each, key)) : []))
  },
  tuple({ def }) {
    const parts = def.items.map(finderOf)
    return parts.some(Boolean)
      ? value => (value as unknown[]).flatMap((each, at) => parts[at]?.(each, '') ?? [])
      : undefined
  },
  record({ def }) {
    const [ofKeys, ofValues] = [finderOf(def.keyType), finderOf(def.valueType)]
    const idsInEntry = ([key, value]: [string, unknown]) => [
      ...(ofKeys?.(key, '') ?? []),
      ...(ofValues?.(value, key) ?? []),
    ]
    return ofKeys || ofValues
      ? value => (isRecord(value) ? Object.entries(value).flatMap(idsInEntry) : [])
      : undefined
  },
  object({ def }) {
    const fields = Object.entries(def.shape).flatMap(([key, field]) => {
      const find = finderOf(field)
      return find ? [[key, find] as const] : []
    })
    return fields.length
      ? value => (isRecord(value) ? fields.flatMap(([key, find]) => find(value[key], key)) : [])
      : undefined
  },
  union({ def }) {
    const options = def.options.map(option => [option, finderOf(option)] as const)
    if (!options.some(([, find]) => find)) return undefined
    const accepts = ([option]: (typeof options)[number], value: unknown) =>
      def.discriminator
        ? option.def.shape[def.discriminator]!.safeParse(isRecord(value) && value[def.discriminator]).success
        : option.safeParse(value).success
    return (value, key) => {
      const fitting = options.filter(option => accepts(option, value))
      const names = fitting.flatMap(([, find]) => find?.(value, key) ?? [])
      if (typeof value !== 'string') return names
      // If the schema also allows this text as something other than an id, such as "public", the text is not treated as
      // an id.
      const isName = names.length > 0 && fitting.every(([, find]) => find)
      return isName ? [{ value, key, places: names.flatMap(({ places }) => places) }] : []
    }
  },
}

function createFinder(schema: Known): Find | undefined {
  const { collection, field = '_id', isCopied } = (schema.meta() ?? {}) as Partial<NamedId['places'][number]>
  if (!collection) return finders[schema.type]?.(schema)
  const places = [{ collection, field, isCopied }]
  return (value, key) => (typeof value === 'string' ? [{ places, value, key }] : [])
}

/** Returns all ids in the arguments of a call, at any depth. */
export const findIds = (args: z.ZodType, given: unknown) => finderOf(args)?.(given, '') ?? []

const tableOf = (collection: TableName) => db[collection] as unknown as Table<Stored>
const PEOPLE: readonly CollectionName[] = ['Clients', 'Professionals', 'Users']
/**
 * These collections contain changed library items: those that wait for approval, and those that were rejected. A
 * changed item has the same id as the item in the library.
 */
const VERSIONS: readonly TableName[] = ['ItemsToValidate', 'SentBack']
/**
 * Returns the stored documents with this id. Callers may use all ids that these documents contain. The documents of
 * clients and other people are therefore left out: they also contain ids that the caller may not use.
 */
const documentsFor = ({ places, value }: NamedId) =>
  places
    .filter(({ collection, field }) => field === '_id' && !PEOPLE.includes(collection))
    .flatMap(({ collection }) => [collection, ...VERSIONS, ...(Object.keys(nameable) as CollectionName[])])
    .flatMap(table => tableOf(table).findOne(value) ?? [])

const isSeen = (caller: Caller, { places, value }: NamedId) =>
  places.every(({ collection, field }) => {
    const rule = nameable[collection]
    const document = rule?.isSeen && field === '_id' && tableOf(collection).findOne(value)
    return !document || rule!.isSeen!(caller, document as never)
  })
const isOffered = (caller: Caller, { places, value }: NamedId) =>
  places.some(({ collection, field, isCopied }) => {
    const offered = !isCopied && nameable[collection]?.offered
    return !offered || tableOf(collection).count({ $and: [{ [field]: value }, offered(caller)] }) > 0
  })

/** True if a stored document contains the id in a field with the name `name.key`, at any depth. */
const containsId = (part: unknown, name: NamedId, key = ''): boolean => {
  if (part === name.value) return key === name.key
  if (Array.isArray(part)) return part.some(each => containsId(each, name, key))
  return isRecord(part) && Object.entries(part).some(([field, value]) => containsId(value, name, field))
}
const isContainedIn = (document: Stored | undefined, name: NamedId) =>
  !!document && !!name.key && containsId({ ...document, _id: undefined }, name)

/**
 * For each call: the ids in its arguments that users can no longer choose. The call must not add these ids to any
 * document.
 */
const unavailableIds = new WeakMap<Caller, readonly NamedId[]>()

/**
 * Refuses ids of documents that the caller may not see, with the same error as for deleted documents. Ids that the
 * edited documents already contain are allowed. Does nothing for clients and visitors, because the methods check their
 * arguments.
 */
export function checkIds(caller: Caller, args: z.ZodType, given: unknown) {
  if (!isProfessionalSide(caller)) return
  const names = findIds(args, given)
  const unavailable = names.filter(name => !isSeen(caller, name) || !isOffered(caller, name))
  if (!unavailable.length) return
  const documents = names.flatMap(documentsFor)
  const newlyNamed = unavailable.filter(name => !documents.some(document => isContainedIn(document, name)))
  if (!newlyNamed.every(name => isSeen(caller, name))) refuse('notFound')
  unavailableIds.set(caller, newlyNamed)
}

/** Refuses to add ids to documents that the caller can no longer choose, such as those of a deleted item. */
export function refuseUnavailableIds(changes: readonly Change[]) {
  const causer = currentCaller()
  for (const name of (causer && unavailableIds.get(causer)) ?? []) {
    const isNew = changes.some(
      ({ before, after }) => isContainedIn(after, name) && !isContainedIn(before, name),
    )
    const { gone } = nameable[name.places[0]!.collection] ?? {}
    if (isNew && gone && !isOffered(causer!, name)) refuse(gone)
  }
}

/**
 * Returns the arguments of a publication without the ids that the caller may not see. Ids can only be left out of
 * lists. If such an id is somewhere else, returns undefined, and the publication sends no documents.
 */
export function withoutHiddenIds(caller: Caller, args: z.ZodType, given: unknown[]) {
  const names = isProfessionalSide(caller) ? findIds(args, given) : []
  const hidden = new Set(names.filter(name => !isSeen(caller, name)).map(({ value }) => value))
  if (!hidden.size) return given
  const left = given.map(each =>
    Array.isArray(each) ? each.filter(one => !hidden.has(one as string)) : each,
  )
  return findIds(args, left).some(({ value }) => hidden.has(value)) ? undefined : left
}
