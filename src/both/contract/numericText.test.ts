import { expect, it } from 'vitest'
import { methods } from '.'
import { BODY_WEIGHT } from '../storedWords'

const takes = (name: 'newBodyStats' | 'updateConfigInform', args: unknown[]) =>
  methods[name].args.safeParse(args).success

it('accepts numbers within their bounds, and texts from older documents', () => {
  const weigh = (weight: string) =>
    takes('newBodyStats', ['me', false, { metrics: { [BODY_WEIGHT]: weight } }])
  expect(['72.5', '', '99999999', '-3', 'unas 70'].map(weigh)).toEqual([true, true, false, false, true])
  const pay = (colabPrice: string) =>
    takes('updateConfigInform', [{ configInform: { plan: { colabPrice } }, start: {} }])
  expect(['1200.5', '12,5', '-20'].map(pay)).toEqual([true, true, false])
})
