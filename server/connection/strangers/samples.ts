import { z } from 'zod'
import { id } from '@/both/contract/define'

const TEXTS = ['a good password', 'es', '2027-01-31', '#0f766e', '7', '18:30']
const NUMBERS = [1, 0, 20]

/** Gives a number below the one that it gets. */
export type Random = (below: number) => number
/** What the id of a stored document becomes, or the text of another field that names it. */
type NameOf = (collection: string, field: string) => unknown
type Known = z.ZodType & { def: { [part: string]: never } }

const isLoose = ({ def }: Known) => (def.catchall as z.ZodType | undefined)?.type === 'unknown'

/** Makes values that a schema accepts, another one each time. */
export function samplesOf(random: Random, nameOf: NameOf) {
  const oneOf = (list: readonly unknown[]) => list[random(list.length)]
  const fitting = (schema: z.ZodType, candidates: readonly unknown[]) => {
    const found = candidates.find(candidate => schema.safeParse(candidate).success)
    return found ?? fail(`Add a sample that fits ${JSON.stringify(z.toJSONSchema(schema))}`)
  }
  /** A sent document may mention whatever it likes: the server goes by its own id alone. */
  const fieldsOf = (schema: Known, isMentioned: boolean) =>
    Object.entries(schema.def.shape).map(([key, field]) => {
      const isContent = isMentioned || (isLoose(schema) && key !== '_id')
      return [key, sample(field as Known, isContent)]
    })

  const make: { [type: string]: (schema: Known, isMentioned: boolean) => unknown } = {
    string: schema => fitting(schema, TEXTS),
    number: schema => fitting(schema, NUMBERS),
    boolean: () => !random(2),
    date: () => new Date('2100-01-31T12:00Z'),
    null: () => null,
    unknown: () => undefined,
    literal: ({ def }) => oneOf(def.values),
    enum: ({ def }) => oneOf(Object.values(def.entries)),
    union: ({ def }, isMentioned) => sample(oneOf(def.options) as Known, isMentioned),
    optional: ({ def }, isMentioned) => (random(3) ? sample(def.innerType, isMentioned) : undefined),
    nullable: ({ def }, isMentioned) => (random(3) ? sample(def.innerType, isMentioned) : null),
    array: ({ def }, isMentioned) => [sample(def.element, isMentioned)],
    tuple: ({ def }, isMentioned) => (def.items as Known[]).map(item => sample(item, isMentioned)),
    template_literal: ({ def }) =>
      (def.parts as unknown[]).map(part => (part instanceof z.ZodType ? sample(part) : part)).join(''),
    record: ({ def }, isMentioned) => ({ [String(sample(def.keyType))]: sample(def.valueType, isMentioned) }),
    object: (schema, isMentioned) => Object.fromEntries(fieldsOf(schema, isMentioned)),
  }
  const sample = (schema: z.ZodType, isMentioned = false): unknown => {
    const { collection, field = '_id' } = schema.meta() ?? {}
    if (collection) return nameOf(String(collection), String(field))
    if (schema === id && !isMentioned) fail(`Say whose id it is: idOf('Clients')`)
    return (make[schema.type] ?? fail(`Nobody knows how to make a ${schema.type}`))(
      schema as Known,
      isMentioned,
    )
  }
  return sample
}

const fail = (reason: string): never => {
  throw new Error(reason)
}
