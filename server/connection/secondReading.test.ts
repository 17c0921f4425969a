import { afterAll, expect, test } from 'vitest'
import { z } from 'zod'
import { encode } from '@/both/codec'
import { idOf, list, method, text } from '@/both/contract/define'
import { ACCOUNTS, PROFESSIONAL } from '../demo/core'
import { db } from '../store/store'
import { startTestServer } from '../testing'
import { readAgain } from './secondReading'

const server = await startTestServer()
afterAll(server.stop)

const id = idOf('Clients')
const when = z.date()
const ABSENT = [null, Number.NaN, '']
/** What is declared, what arrives, and what it means; nothing where it stays refused. */
const CASES: [declared: z.ZodType, sent: unknown, read?: unknown][] = [
  ...ABSENT.map((sent): [z.ZodType, unknown, unknown] => [id.optional(), sent, undefined]),
  ...[undefined, ...ABSENT].map((sent): [z.ZodType, unknown, unknown] => [when.nullable(), sent, null]),
  ...ABSENT.map((sent): [z.ZodType, unknown] => [id, sent]),
  [id, { _id: 'a', name: 'Eva' }, 'a'],
  [list(id, 2), ['a', { id: 'b' }], ['a', 'b']],
  [id, { _id: { $ne: '' } }],
  [z.number(), '27,5', 27.5],
  [z.int().min(0), '7', 7],
  [z.number(), '1.500'],
  [z.number(), 'seven'],
  [text(2), 7, '7'],
  [z.boolean(), 'no', false],
  [z.boolean(), 'perhaps'],
  [z.union([z.literal(1), z.literal(-1)]), '-1', -1],
  [z.union([z.literal('all'), when]), '2027-01-31', new Date('2027-01-30T11:00Z')],
  [when, '2027-02-31'],
  // What is refused in one place changes nothing in the others.
  [z.object({ a: z.unknown(), b: id.optional() }), { a: ['', null, '7'], b: '' }, { a: ['', null, '7'] }],
]

test('what older pages mean is read where the contract has refused it, and nowhere else', async () => {
  const owner = await server.connectAs(ACCOUNTS.professional)
  await owner.call('registerActivityInApp', 'x', 'browser', '1', 'Pacific/Auckland', 0)
  const { userId } = db.Professionals.findOne(PROFESSIONAL)!
  for (const [declared, sent, ...read] of CASES) {
    const { args } = method('signedIn', [declared], z.undefined())
    const { success, data } = readAgain(args, [sent, 'given up'], userId)
    expect(success ? data : [], `${declared.type} ${encode(sent)}`).toEqual(read)
  }
  owner.close()
})
