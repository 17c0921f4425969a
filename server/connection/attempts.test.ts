import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { LIMITS, PAGE_LIMITS, type Limit } from '@/both/contract/define'
import { now, setNow } from '../time/clock'
import { checkPasswordInTurn, countAttempt, countCall } from './attempts'
import { networkOf } from './networks'

// The clock stands still, because the limits recover with time, even during a test.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] }))
afterAll(() => {
  vi.useRealTimers()
  setNow(null)
})

const MINUTE = 60_000
const passes = (address: string, account: string) => {
  try {
    return countAttempt(address, account)
  } catch {
    return undefined
  }
}

const connectionFrom = (network: string) => ({ network, signIn() {}, signOut() {} })

test('guessing at many accounts is slowed down to one password a second, and locks nobody out', async () => {
  const check = (connection: ReturnType<typeof connectionFrom>, isRight: boolean) =>
    checkPasswordInTurn(connection, async () => isRight)
  const phones = [1, 2, 3].map(() => connectionFrom('gym'))
  const done = vi.fn<(isRight: boolean) => void>()
  for (let tried = 0; tried < 50; tried++) await check(phones[0]!, false)
  for (let tried = 0; tried < 4; tried++) for (const phone of phones) void check(phone, false).then(done)
  const member = check(connectionFrom('gym'), true)
  expect(await check(connectionFrom('elsewhere'), true)).toBe(true)
  await vi.advanceTimersByTimeAsync(4000)
  expect(done).toHaveBeenCalledTimes(4)
  expect(await member, 'served before the guesses').toBe(true)
})

test('everybody in a gym can mistype a password and still sign in', () => {
  for (let n = 0; n < 100; n++) {
    countAttempt('one gym', `member ${n}`)
    countAttempt('one gym', `member ${n}`)
    countAttempt('one gym', `member ${n}`)()
  }
})

test('failures are forgiven after some time', () => {
  for (let n = 0; n < 6; n++) countAttempt('gym', 'forgetful')
  expect(passes('gym', 'forgetful')).toBeUndefined()
  setNow(new Date(now().getTime() + 6 * 60 * MINUTE))
  for (let n = 0; n < 6; n++) countAttempt('gym', 'forgetful')
})

test('a page can only use up its own limit, and never blocks pages that call rarely', () => {
  const callsOf = (connection: ReturnType<typeof connectionFrom>, limit: Limit) => {
    for (let done = 0; ; done++) {
      try {
        countCall({ connection, userId: undefined }, limit)
      } catch {
        return done
      }
    }
  }
  for (const limit of ['pageLoads', 'signIns', 'lookups', 'guessable', 'formSteps', 'sentMails'] as const) {
    const { atOnce } = PAGE_LIMITS[limit]!
    expect(callsOf(connectionFrom('street'), limit)).toBe(atOnce)
    const connections = Math.ceil(LIMITS[limit].atOnce / atOnce) + 2
    for (let connection = 0; connection < connections; connection++) callsOf(connectionFrom('street'), limit)
    expect(callsOf(connectionFrom('street'), limit), 'after all pages together have reached the limit').toBe(
      atOnce / 10,
    )
  }
})

test('the limit for calls recovers with time, even after the clock was set back', () => {
  const calls = (address: string) => {
    for (let done = 0; ; done++) {
      try {
        countCall({ connection: { network: address } as never, userId: undefined }, 'accessMails')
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
  expect(calls('one'), 'after the clock was set back').toBe(10)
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
])('%s is counted as the network %s', (remoteAddress, network) =>
  expect(networkOf({ remoteAddress })).toBe(network),
)
