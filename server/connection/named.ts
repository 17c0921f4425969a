import { z } from 'zod'
import type { CollectionName } from '@/both/collectionNames'
import { isRecord } from '@/both/frozen'
import type { Selector } from '@/both/selector/types'
import type { Table } from '@/both/tables'
import type { TableName } from '../store/serverTables'
import { beforeCommit, db } from '../store/store'
import type { Caller } from './caller'
import { presentCauser } from './causer'
import { refuse } from './refuse'
import { isProfessionalSide } from './rights'

type Stored = { readonly _id: string }
/** Who of a team may name what of a collection, whatever the call is for. What is left out is for the bodies to check. */
interface Rule {
  readonly isSeen?: (caller: Caller, document: never) => boolean
  /** What can be chosen, and held by something else from then on. */
  readonly offered?: (caller: Caller) => Selector
  /** What is said when somebody has chosen what is not offered any more. */
  readonly gone?: readonly [code: string, reason: string]
}
export type Nameable = { readonly [Name in CollectionName]?: Rule }
let nameable: Nameable = {}
/** Handed down by the areas, which know what they keep from whom. */
export const useNameable = (all: Nameable) => (nameable = all)

/** What an argument names, as the contract declares it by `idOf` and `keyOf`. */
interface Name {
  /** Several where it may be one of several kinds. */
  readonly places: readonly { collection: CollectionName; field: string; isCopied?: boolean }[]
  readonly value: string
  /** The field that holds it; none for what is an argument by itself. */
  readonly key: string
}
type Find = (value: unknown, key: string) => readonly Name[]
type Known = z.ZodType & { def: { [part: string]: never } }

const known = new WeakMap<z.ZodType, { find?: Find }>()
/** Nothing for what never names anything: long workouts and meals need no look. */
function findIn(schema: z.ZodType) {
  const { find } = known.get(schema) ?? { find: finderFor(schema as Known) }
  known.set(schema, { find })
  return find
}

const inner = ({ def }: Known) => findIn(def.innerType)
const finders: { readonly [type: string]: (schema: Known) => Find | undefined } = {
  optional: inner,
  nullable: inner,
  default: inner,
  array({ def }) {
    const find = findIn(def.element)
    return find && ((value, key) => (Array.isArray(value) ? value.flatMap(each => find(each, key)) : []))
  },
  tuple({ def }) {
    const parts = (def.items as Known[]).map(findIn)
    return parts.some(Boolean)
      ? value => (value as unknown[]).flatMap((each, at) => parts[at]?.(each, '') ?? [])
      : undefined
  },
  record({ def }) {
    const [ofKeys, ofValues] = [findIn(def.keyType), findIn(def.valueType)]
    const namesIn = ([key, value]: [string, unknown]) => [
      ...(ofKeys?.(key, '') ?? []),
      ...(ofValues?.(value, key) ?? []),
    ]
    return ofKeys || ofValues
      ? value => (isRecord(value) ? Object.entries(value).flatMap(namesIn) : [])
      : undefined
  },
  object({ def }) {
    const fields = Object.entries(def.shape as Record<string, Known>).flatMap(([key, field]) => {
      const find = findIn(field)
      return find ? [[key, find] as const] : []
    })
    return fields.length
      ? value => (isRecord(value) ? fields.flatMap(([key, find]) => find(value[key], key)) : [])
      : undefined
  },
  union({ def }) {
    const options = (def.options as Known[]).map(option => [option, findIn(option)] as const)
    if (!options.some(([, find]) => find)) return undefined
    const accepts = ([option]: (typeof options)[number], value: unknown) =>
      def.discriminator
        ? (option.def.shape[def.discriminator] as Known).safeParse(value?.[def.discriminator]).success
        : option.safeParse(value).success
    return (value, key) => {
      const fitting = options.filter(option => accepts(option, value))
      const names = fitting.flatMap(([, find]) => find?.(value, key) ?? [])
      if (typeof value !== 'string') return names
      // What may be a word of its own, such as "public", names nothing.
      const isName = names.length > 0 && fitting.every(([, find]) => find)
      return isName ? [{ value, key, places: names.flatMap(({ places }) => places) }] : []
    }
  },
}

function finderFor(schema: Known): Find | undefined {
  const { collection, field = '_id', isCopied } = (schema.meta() ?? {}) as Partial<Name['places'][number]>
  if (!collection) return finders[schema.type]?.(schema)
  const places = [{ collection, field, isCopied }]
  return (value, key) => (typeof value === 'string' ? [{ places, value, key }] : [])
}

/** All that the arguments of a call name, however deep. */
export const namesIn = (args: z.ZodType, given: unknown) => findIn(args)?.(given, '') ?? []

const tableOf = (collection: TableName) => db[collection] as unknown as Table<Stored>
const PEOPLE: readonly CollectionName[] = ['Clients', 'Professionals', 'Users']
/** Where the other versions of a library's item stand, under the same id: it may just have been approved or sent back. */
const VERSIONS: readonly TableName[] = ['ItemsToValidate', 'SentBack']
/** What a call may be about. People are not: somebody may name those whom only a colleague looks after. */
const thingsFor = ({ places, value }: Name) =>
  places
    .filter(({ collection, field }) => field === '_id' && !PEOPLE.includes(collection))
    .flatMap(({ collection }) => [collection, ...VERSIONS, ...(Object.keys(nameable) as CollectionName[])])
    .flatMap(table => tableOf(table).findOne(value) ?? [])

const isSeen = (caller: Caller, { places, value }: Name) =>
  places.every(({ collection, field }) => {
    const rule = nameable[collection]
    const document = rule?.isSeen && field === '_id' && tableOf(collection).findOne(value)
    return !document || rule!.isSeen!(caller, document as never)
  })
const isOffered = (caller: Caller, { places, value }: Name) =>
  places.some(({ collection, field, isCopied }) => {
    const offered = !isCopied && nameable[collection]?.offered
    return !offered || tableOf(collection).count({ $and: [{ [field]: value }, offered(caller)] }) > 0
  })

/** Whether something stored holds the name in the same field, at whatever depth. */
const holds = (part: unknown, name: Name, key = ''): boolean => {
  if (part === name.value) return key === name.key
  if (Array.isArray(part)) return part.some(each => holds(each, name, key))
  return isRecord(part) && Object.entries(part).some(([field, value]) => holds(value, name, field))
}
const isHeldBy = (document: Stored | undefined, name: Name) =>
  !!document && !!name.key && holds({ ...document, _id: undefined }, name)

/** What was named in a call and is not there any more: nothing that is stored now may begin to hold it. */
const missing = new WeakMap<Caller, readonly Name[]>()

/**
 * What somebody may not see is, to them, as if it did not exist. What the stored things hold already that the call is
 * about may be named again.
 */
export function checkNames(caller: Caller, args: z.ZodType, given: unknown) {
  if (!isProfessionalSide(caller)) return
  const names = namesIn(args, given)
  const doubtful = names.filter(name => !isSeen(caller, name) || !isOffered(caller, name))
  if (!doubtful.length) return
  const things = names.flatMap(thingsFor)
  const anew = doubtful.filter(name => !things.some(thing => isHeldBy(thing, name)))
  if (!anew.every(name => isSeen(caller, name))) refuse('notFound', 'Esto ya no está en la biblioteca.')
  missing.set(caller, anew)
}

beforeCommit(changes => {
  const causer = presentCauser()
  for (const name of (causer && missing.get(causer)) ?? []) {
    const isNew = changes.some(({ before, after }) => isHeldBy(after, name) && !isHeldBy(before, name))
    const { gone } = nameable[name.places[0]!.collection] ?? {}
    if (isNew && gone && !isOffered(causer!, name)) refuse(...gone)
  }
})

/** The arguments of a publication without what the caller may not see; nothing where that is not one of a list. */
export function withoutHidden(caller: Caller, args: z.ZodType, given: unknown[]) {
  const names = isProfessionalSide(caller) ? namesIn(args, given) : []
  const hidden = new Set(names.filter(name => !isSeen(caller, name)).map(({ value }) => value))
  if (!hidden.size) return given
  const left = given.map(each =>
    Array.isArray(each) ? each.filter(one => !hidden.has(one as string)) : each,
  )
  return namesIn(args, left).some(({ value }) => hidden.has(value)) ? undefined : left
}
