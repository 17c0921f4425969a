import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { encode } from '@/both/codec'
import { now, setNow } from '../../time/clock'
import { db, transaction } from '../../store/store'
import { PASSWORD, startTestServer } from '../../testing'
import { setPassword, userByEmail } from './accounts'
import { hashPassword } from './passwords'
import { hashOf, issueToken, revokeTokens } from '../../rights/signIns'

let server: Awaited<ReturnType<typeof startTestServer>>
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const refusalOf = (answer: Promise<unknown>) =>
  answer.then(
    () => undefined,
    error => error.refusal,
  )

test('keeps a sign-in across connections, and ends it on all of them when the user signs out', async () => {
  const [first, second, elsewhere] = await Promise.all([1, 2, 3].map(() => server.connectAs()))
  const { token, userId } = await first!.call('signIn', ' Client@Example.com ', PASSWORD)
  expect(await second!.call('resumeSignIn', token)).toEqual({ userId, token })
  await elsewhere!.call('signIn', 'client@example.com', PASSWORD)
  expect(db.Tokens.findOne(token)).toBeUndefined()

  await first!.subscribe('ownUser')
  await first!.call('signOut')
  expect(first!.documents('Users')).toEqual([])
  expect(await refusalOf(first!.call('addPlayerId', { playerId: '' }))).toMatchObject({ code: 'notSignedIn' })
  expect(await second!.closed).toBe(4401)
  expect(await refusalOf(first!.call('resumeSignIn', token))).toMatchObject({ code: 'signedOut' })

  await elsewhere!.call('addPlayerId', { playerId: '' })
  transaction(() => revokeTokens(userId))
  expect(await elsewhere!.closed).toBe(4401)
})

test('keeps the push id of the phone when the user signs in on a computer, until the phone signs out', async () => {
  const [phone, computer] = await Promise.all([1, 2].map(() => server.connectAs('client@example.com')))
  const pushId = () => userByEmail('client@example.com')!.playerId
  await phone!.call('addPlayerId', { playerId: 'phone' })
  await computer!.call('addPlayerId', { playerId: null })
  await computer!.call('signOut')
  expect(pushId()).toBe('phone')
  await phone!.call('signOut')
  expect(pushId()).toBeUndefined()
})

test('takes the push id of a phone from its former user when another user signs in there', async () => {
  const [former, next] = ['client@example.com', 'collaborator@example.com']
  for (const email of [former, next])
    await (await server.connectAs(email)).call('addPlayerId', { playerId: 'shared phone' })
  expect([former, next].map(email => userByEmail(email)!.playerId)).toEqual([undefined, 'shared phone'])
})

test('answers a wrong password and an unknown email alike, and blocks further attempts for a minute', async () => {
  const visitor = await server.connectAs()
  const email = 'collaborator@example.com'
  const unknown = await refusalOf(visitor.call('signIn', 'nobody@example.com', PASSWORD))
  expect(unknown).toMatchObject({ code: 'wrongSignIn' })

  const others = await Promise.all([1, 2].map(() => server.connectAs()))
  const attempts = Array.from({ length: 10 }, (_, n) =>
    refusalOf(others[n % 2]!.call('signIn', email, 'wrong')),
  )
  const refusals = await Promise.all(attempts)
  expect(refusals.filter(({ code }) => code === 'wrongSignIn').length).toBeLessThan(8)
  expect(refusals.find(({ code }) => code === 'wrongSignIn')).toEqual(unknown)
  expect(await refusalOf(visitor.call('signIn', email, PASSWORD))).toMatchObject({ code: 'tooManyAttempts' })

  await visitor.call('signIn', 'professional@example.com', PASSWORD)
  setNow(new Date(now().getTime() + 60_000))
  await visitor.call('signIn', email, PASSWORD)
  expect(await refusalOf(visitor.call('signIn', email, 'wrong'))).toEqual(unknown)
  setNow(null)
})

test('refuses a password that was changed while it was being checked', async () => {
  const email = 'collaborator@example.com'
  const { _id } = userByEmail(email)!
  const hash = await hashPassword(PASSWORD)
  const visitors = await Promise.all([1, 2, 3].map(() => server.connectAs()))
  const answers = visitors.map(visitor => refusalOf(visitor.call('signIn', email, PASSWORD)))
  for (const visitor of visitors) visitor.sendText(encode({ type: 'ping' }))
  const pongs = visitors.map(() => [{ type: 'pong' }])
  await vi.waitFor(() => expect(visitors.map(({ messages }) => messages)).toEqual(pongs), { interval: 1 })
  transaction(() => setPassword(_id, hash))
  for (const refusal of await Promise.all(answers)) expect(refusal).toMatchObject({ code: 'wrongSignIn' })
})

test('ends a sign-in that was not used for months', async () => {
  const token = issueToken(userByEmail('client@example.com')!._id)
  const unusedId = hashOf(issueToken(userByEmail('client@example.com')!._id))
  const resumeAfter = async (days: number) => {
    setNow(new Date(now().getTime() + days * 86_400_000))
    return refusalOf((await server.connectAs()).call('resumeSignIn', token))
  }
  expect(await resumeAfter(80)).toBeUndefined()
  expect(await resumeAfter(80)).toBeUndefined()
  expect(await resumeAfter(100)).toMatchObject({ code: 'signedOut' })
  expect(db.Tokens.findOne(unusedId)).toBeUndefined()
  setNow(null)
})

test('signs out former team members at once, ends their notifications, and refuses their next sign-in', async () => {
  const email = 'hannah.brooks@example.com'
  const { _id: userId } = userByEmail(email)!
  const member = await server.connectAs(email)
  await member.call('addPlayerId', { playerId: 'phone' })
  const setStatus = (status: string) =>
    transaction(() => {
      const { _id } = db.Professionals.findOne({ userId })!
      db.Professionals.change(_id, found => (found.subscriptionData!.status = status))
    })
  setStatus('canceled')
  expect(await member.closed).toBe(4401)
  expect(userByEmail(email)!.playerId).toBeUndefined()
  const visitor = await server.connectAs()
  expect(await refusalOf(visitor.call('signIn', email, PASSWORD))).toMatchObject({ code: 'leftTeam' })
  expect(await refusalOf(visitor.call('resumeSignIn', issueToken(userId)))).toMatchObject({
    code: 'signedOut',
  })
  setStatus('active')
  await visitor.call('signIn', email, PASSWORD)
})

test('stores passwords and tokens only as hashes', async () => {
  const visitor = await server.connectAs()
  const { token, userId } = await visitor.call('signIn', 'client@example.com', PASSWORD)
  const stored = JSON.stringify([db.Tokens.find(), db.Passwords.find(), db.Users.find()])
  expect(stored).toContain(userId)
  for (const secret of [token, PASSWORD]) expect(stored).not.toContain(secret)
  expect(userByEmail('CLIENT@example.com')?._id).toBe(userId)
  vi.restoreAllMocks()
})
