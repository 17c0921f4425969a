import { expect, test } from 'vitest'
import { idsFrom, randomId } from './ids'

test('generates the same ids for the same seed, and different ones for others', () => {
  const row = (seed: string) => Array.from({ length: 200 }, idsFrom(seed))
  const seeds = Array.from({ length: 100 }, randomId)
  expect(row(seeds[0]!)).toEqual(row(seeds[0]!))
  const all = [...seeds, ...seeds.flatMap(row), ...row('aaaaaaaa'), ...row('aaaaaaab'), ...row('baaaaaaa')]
  expect(new Set(all).size).toBe(all.length)
  for (const id of all) expect(id).toMatch(/^[2-9A-HJ-NP-TW-Za-km-z]{17}$/)
})
