import { expect, test } from 'vitest'
import { z } from 'zod'
import * as contract from '.'

/** The paths at which a schema takes lists without end. */
const endless = (schema: unknown, path = ''): string[] => {
  if (typeof schema !== 'object' || schema === null) return []
  const { type, maxItems, prefixItems } = schema as z.core.JSONSchema.JSONSchema
  const own = type === 'array' && !prefixItems && maxItems === undefined ? [path] : []
  return [...own, ...Object.entries(schema).flatMap(([key, part]) => endless(part, `${path}.${key}`))]
}

test('every list in the arguments names its limit, by list()', () => {
  for (const [name, { args }] of Object.entries({ ...contract.methods, ...contract.publications })) {
    expect(endless(z.toJSONSchema(args, { io: 'input', unrepresentable: 'any' })), name).toEqual([])
  }
})
