import { afterAll, expect, test } from 'vitest'
import { now, setNow } from '../time/clock'
import { countAttempt, countCall } from './attempts'
import { networkOf } from './networks'

afterAll(() => setNow(null))

const MINUTE = 60_000
const passes = (address: string, account: string) => {
  try {
    return countAttempt(address, account)
  } catch {
    return undefined
  }
}

test('who tries one account after the other has to wait as well, but not those who are right', () => {
  const tried = Array.from({ length: 100 }, (_, n) => passes('one', `account ${n}`)).filter(Boolean)
  expect(tried).toHaveLength(51)
  expect(passes('one', 'somebody')).toBeUndefined()
  expect(passes('other', 'somebody')).toBeDefined()

  setNow(new Date(now().getTime() + 2 * MINUTE))
  for (let n = 0; n < 100; n++) countAttempt('one', 'somebody')()
})

test('a whole gym may mistype its passwords, and enters', () => {
  for (let n = 0; n < 100; n++) {
    countAttempt('one gym', `member ${n}`)
    countAttempt('one gym', `member ${n}`)
    countAttempt('one gym', `member ${n}`)()
  }
})

test('a failure is forgiven in time', () => {
  for (let n = 0; n < 6; n++) countAttempt('gym', 'forgetful')
  expect(passes('gym', 'forgetful')).toBeUndefined()
  setNow(new Date(now().getTime() + 6 * 60 * MINUTE))
  for (let n = 0; n < 6; n++) countAttempt('gym', 'forgetful')
})

test('calls have a limit that comes back with time, and nobody waits for longer than it says', () => {
  const calls = (address: string) => {
    for (let done = 0; ; done++) {
      try {
        countCall({ connection: { network: address } as never, userId: undefined }, 'receiving')
      } catch {
        return done
      }
    }
  }
  expect([calls('one'), calls('one'), calls('other')]).toEqual([10, 0, 10])
  setNow(new Date(now().getTime() + 12 * MINUTE))
  expect(calls('one')).toBe(2)
  setNow(new Date(now().getTime() + 48 * 60 * MINUTE))
  expect(calls('one')).toBe(10)
  setNow(null)
  expect(calls('one'), 'after a clock that went back').toBe(10)
})

test.each([
  ['127.0.0.1', '127.0.0.1'],
  ['::ffff:192.0.2.7', '192.0.2.7'],
  ['::1', '0:0:0:0::/64'],
  ['2001:db8:1:2:aaaa::1', '2001:db8:1:2::/64'],
  ['2001:0DB8:1:2::', '2001:db8:1:2::/64'],
  ['2001:db8::5', '2001:db8:0:0::/64'],
  ['fe80::1%eth0', 'fe80:0:0:0::/64'],
  [undefined, ''],
])('%s waits as %s', (remoteAddress, network) => expect(networkOf({ remoteAddress })).toBe(network))
