import { expect, test } from 'vitest'
import { z } from 'zod'
import * as contract from '.'

type JSONSchema = z.core.JSONSchema.JSONSchema

const hasNoMaximum = ({ type, ...schema }: JSONSchema) => {
  if (type === 'array') return !schema.prefixItems && schema.maxItems === undefined
  const isChosen = !!schema.enum || schema.const !== undefined
  const isFixed = !!schema.pattern && !/[.\]][*+]/.test(schema.pattern)
  return type === 'string' && !isChosen && !isFixed && schema.maxLength === undefined
}
/** Whether an object accepts undeclared fields. Records accept any field on purpose. */
const acceptsAnyField = ({ additionalProperties: others, propertyNames }: JSONSchema) =>
  typeof others === 'object' && !propertyNames && !Object.keys(others).length

/**
 * Whether a schema accepts dates or unknown values without a limit. `markFreeValues` gives such schemas the title
 * "free".
 */
const isUnlimited = (schema: JSONSchema) => schema.title === 'free' && !schema.isBounded
const markFreeValues = ({
  zodSchema,
  jsonSchema,
}: {
  zodSchema: z.core.$ZodTypes
  jsonSchema: JSONSchema
}) => {
  const isDate = zodSchema._zod.def.type === 'date' || jsonSchema.format === 'date'
  if (isDate || ['unknown', 'any'].includes(zodSchema._zod.def.type)) jsonSchema.title = 'free'
}

/** Returns the paths at which a schema accepts undeclared fields, or values without a limit. */
const findFaults = (schema: unknown, path = ''): string[] => {
  if (typeof schema !== 'object' || schema === null) return []
  const own = [
    ...(hasNoMaximum(schema as JSONSchema) ? [`${path} has no maximum length`] : []),
    ...(acceptsAnyField(schema as JSONSchema) ? [`${path} accepts undeclared fields`] : []),
    ...(isUnlimited(schema as JSONSchema) ? [`${path} accepts any value without a limit`] : []),
  ]
  return [...own, ...Object.entries(schema).flatMap(([key, part]) => findFaults(part, `${path}.${key}`))]
}

test('all arguments declare their fields, and limits for texts, lists and dates', () => {
  const declared = Object.entries({ ...contract.methods, ...contract.publications })
  const faults = declared.flatMap(([name, { args }]) =>
    findFaults(z.toJSONSchema(args, { io: 'input', unrepresentable: 'any', override: markFreeValues }), name),
  )
  expect(faults).toEqual([])
})

test('older pages can leave out the last argument of library methods', () => {
  const ofLibrary = /^validate|^update\w+(ToValidate|ReturnValidation)$/
  const withRequiredArgument = Object.entries(contract.methods).filter(([name, { args }]) => {
    const [last] = (args as unknown as z.ZodTuple).def.items.slice(-1)
    return ofLibrary.test(name) && !z.safeParse(last!, undefined).success
  })
  expect(withRequiredArgument.map(([name]) => name)).toEqual([])
})
