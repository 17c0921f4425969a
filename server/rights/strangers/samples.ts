import { z } from 'zod'
import type { Known } from '../argumentIds'

const TEXTS = ['a good password', 'es', '2100-01-31', '#0f766e', '7', '18:30', 'L hasta 31/01/2100', '']
const NUMBERS = [1, 0, 20]

/** Returns a whole number from 0 up to, but not including, `below`. */
export type Random = (below: number) => number
interface Names {
  /** Returns the id of a stored document, or the value of another field that identifies it. */
  nameOf: (collection: string, field: string) => unknown
  /**
   * Returns an id for an argument that may contain any id. The server may store the id, but must not read the document.
   */
  mention: () => unknown
}
type Sampled = Known & { def: { values: unknown[]; entries: object; in: Known; parts: unknown[] } }

/** Returns a function that creates random values for a schema. The schema accepts all of these values. */
export function samplesOf(random: Random, { nameOf, mention }: Names) {
  const oneOf = (list: readonly unknown[]) => list[random(list.length)]
  const fitting = (schema: z.ZodType, candidates: readonly unknown[]) => {
    const found = candidates.find(candidate => schema.safeParse(candidate).success)
    return found ?? fail(`Add a sample that fits ${JSON.stringify(z.toJSONSchema(schema))}`)
  }

  const make: { [type: string]: (schema: Sampled) => unknown } = {
    string: schema => fitting(schema, TEXTS),
    number: schema => fitting(schema, NUMBERS),
    boolean: () => !random(2),
    date: () => new Date('2100-01-31T12:00Z'),
    null: () => null,
    unknown: () => undefined,
    literal: ({ def }) => oneOf(def.values),
    enum: ({ def }) => oneOf(Object.values(def.entries)),
    union: ({ def }) => sample(oneOf(def.options) as Known),
    optional: ({ def }) => (random(3) ? sample(def.innerType) : undefined),
    nullable: ({ def }) => (random(3) ? sample(def.innerType) : null),
    default: ({ def }) => sample(def.innerType),
    pipe: ({ def }) => sample(def.in),
    array: ({ def }) => [sample(def.element)],
    tuple: ({ def }) => def.items.map(sample),
    template_literal: ({ def }) =>
      def.parts.map(part => (part instanceof z.ZodType ? sample(part) : part)).join(''),
    record: ({ def }) => ({ [String(sample(def.keyType))]: sample(def.valueType) }),
    object: ({ def }) =>
      Object.fromEntries(Object.entries(def.shape).map(([key, field]) => [key, sample(field)])),
  }
  const sample = (schema: z.ZodType): unknown => {
    const { collection, field = '_id', isMentioned } = schema.meta() ?? {}
    if (collection) return nameOf(String(collection), String(field))
    if (isMentioned) return mention()
    return (make[schema.type] ?? fail(`Add a function that creates values of the type ${schema.type}`))(
      schema as Sampled,
    )
  }
  return sample
}

/** Copies a value, and replaces the ids in it, at any depth. */
export function withOtherIds(whole: z.ZodType, given: unknown, { nameOf, mention }: Names) {
  const parts: { [type: string]: (schema: Known, value: never) => unknown } = {
    union: ({ def }, value) =>
      rename(
        def.options.find(option => option.safeParse(value).success)!,
        value,
      ),
    optional: ({ def }, value) => value && rename(def.innerType, value),
    nullable: ({ def }, value) => value && rename(def.innerType, value),
    array: ({ def }, value: unknown[]) => value.map(each => rename(def.element, each)),
    tuple: ({ def }, value: unknown[]) => value.map((each, at) => rename(def.items[at]!, each)),
    object: ({ def }, value: object) =>
      Object.fromEntries(
        Object.entries(value)
          .filter(([key]) => key in def.shape)
          .map(([key, field]) => [key, rename(def.shape[key]!, field)]),
      ),
  }
  const rename = (schema: z.ZodType, value: unknown): unknown => {
    const { collection, field = '_id', isMentioned } = schema.meta() ?? {}
    if (collection) return nameOf(String(collection), String(field))
    if (isMentioned) return mention()
    return parts[schema.type]?.(schema as Known, value as never) ?? value
  }
  return rename(whole, given)
}

const fail = (reason: string): never => {
  throw new Error(reason)
}
