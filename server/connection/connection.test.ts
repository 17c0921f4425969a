import { once } from 'node:events'
import { connect } from 'node:net'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { encode } from '@/both/codec'
import { piecesOf } from '@/both/pieces'
import { CLIENT, PROFESSIONAL } from '../demo/core'
import { db, transaction } from '../store/store'
import { PAGE_LIMITS } from '@/both/contract/define'
import { codeOf, startTestServer, type TestClient } from '../testing'

let server: Awaited<ReturnType<typeof startTestServer>>
let owner: TestClient
beforeAll(async () => {
  server = await startTestServer()
  owner = await server.connectAs('professional@example.com')
})
afterAll(() => server.stop())

test('changed documents reach the caller before the result of the call, and also reach other subscribers', async () => {
  const [first, second] = [owner, await server.connectAs('professional@example.com')]
  const end = await first.subscribe('ownUser')
  await second.subscribe('ownUser')
  await first.call('addPlayerId', { playerId: 'phone' })
  expect(first.messages.slice(-2).map(({ type }) => type)).toEqual(['documents', 'answered'])
  expect(first.documents('Users')[0]).toMatchObject({ playerId: 'phone' })
  await vi.waitFor(() => expect(second.documents('Users')[0]).toMatchObject({ playerId: 'phone' }))

  end()
  await first.call('addPlayerId', { playerId: 'tablet' })
  expect(first.messages.at(-2)!.type).not.toBe('documents')
  second.close()
})

test('long changes that are encoded once reach every subscriber completely', async () => {
  const others = [
    await server.connectAs('client@example.com'),
    await server.connectAs('professional@example.com'),
  ]
  await others[0]!.subscribe('singleProfessionalForClient')
  await others[1]!.subscribe('professionalProfile')
  await owner.subscribe('professionalProfile')
  for (const length of [5000, 90_000]) {
    const terms = '+ñ😀'.repeat(length)
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, ({ preferences }) => (preferences!.terms = { terms })),
    )
    for (const page of [owner, ...others])
      await vi.waitFor(() =>
        expect(page.documents('Professionals')[0]!.preferences.terms.terms === terms).toBe(true),
      )
  }
  for (const page of others) page.close()
})

test('calls and subscriptions of one connection run in the order in which they were sent', async () => {
  const visitor = await server.connectAs()
  const answers = [
    visitor.call('signIn', 'professional@example.com', 'sample password'),
    visitor.call('addPlayerId', { playerId: 'in order' }),
    visitor.subscribe('professionalProfile'),
  ]
  await Promise.all(answers)
  expect(visitor.documents('Professionals')).toHaveLength(1)
  visitor.close()
})

test('bad input is refused and changes nothing, and the connection stays open', async () => {
  const visitor = await server.connectAs()
  const before = encode(db.Users.find())
  const refused: [name: string, args: unknown[], code: string][] = [
    ['noSuchMethod', [], 'unknownName'],
    ['constructor', [], 'unknownName'],
    ['__proto__', [], 'unknownName'],
    ['checkSubdomain', [], 'badInput'],
    ['checkSubdomain', [true], 'badInput'],
    ['checkSubdomain', [['free']], 'badInput'],
    ['checkSubdomain', [{ $ne: '' }], 'badInput'],
    ['addPlayerId', [{ playerId: 7 }], 'notSignedIn'],
  ]
  for (const [name, args, code] of refused) {
    await expect(visitor.askAnything(name, args), `${name} ${encode(args)}`).rejects.toMatchObject({
      refusal: { code },
    })
  }
  const unreadable = ['', '{', 'null', '{"type":"call"}', `${'['.repeat(100_000)}`, '{"type":"call","id":-1}']
  for (const text of unreadable) {
    const count = visitor.messages.length
    visitor.sendText(text)
    await vi.waitFor(() => expect(visitor.messages).toHaveLength(count + 1))
    expect(visitor.messages.at(-1)).toMatchObject({ type: 'refused', error: { code: 'malformed' } })
  }
  await visitor.subscribe('defaultLogo')
  expect(encode(db.Users.find())).toBe(before)

  visitor.sendText('x'.repeat(17 * 2 ** 20))
  expect(await visitor.closed).toBe(1009)
  await owner.subscribe('profLogo')
})

test('long messages may arrive in pieces, each of which is confirmed, up to a limit', async () => {
  const visitor = await server.connectAs()
  const call = { type: 'call', id: 'long call', name: 'checkSubdomain', args: ['x'.repeat(100_000)] }
  const pieces = piecesOf(encode(call))
  pieces.forEach(visitor.sendText)
  await vi.waitFor(() => expect(visitor.messages).toHaveLength(pieces.length))
  expect(visitor.messages.map(({ type }) => type)).toEqual([...pieces.slice(1).map(() => 'pong'), 'refused'])

  for (let sent = 0; sent < 17; sent++) visitor.sendText(`+${'x'.repeat(2 ** 20)}`)
  await visitor.closed
})

test('a page with many calls does not delay other pages', async () => {
  const [busy, other] = await Promise.all([server.connectAs('client@example.com'), server.connectAs()])
  const answers = Array.from({ length: 2000 }, () => busy.call('checkVersion'))
  await other.call('checkVersion')
  expect(busy.messages.length).toBeLessThan(1000)
  await Promise.all(answers)

  const codes = Array.from({ length: 301 }, () => codeOf(busy.subscribe('defaultLogo')))
  expect((await Promise.all(codes)).filter(code => code !== 'done')).toEqual(['tooMuchAtOnce'])
  busy.close()
  other.close()
})

test('visitors have the limits that the contract declares, but links in mails still work', async () => {
  const [one, other] = await Promise.all([server.connectAs(), server.connectAs()])
  const member = await server.connectAs('client@example.com')
  const { atOnce, every } = PAGE_LIMITS.guessable!
  const codes = Array.from({ length: atOnce }, () => codeOf(one.call('checkRegisterPromoCode', 'A')))
  expect(new Set(await Promise.all(codes))).toEqual(new Set(['done']))
  await expect(one.call('checkRegisterPromoCode', 'A')).rejects.toMatchObject({
    refusal: { code: 'tooManyAttempts', wait: every },
  })
  expect(await codeOf(one.call('resetPassword', 'guessed', 'a good password'))).toBe('linkEnded')
  for (const who of [other, member])
    expect(await codeOf(who.call('checkRegisterPromoCode', 'A'))).toBe('done')
  for (const who of [one, other, member]) who.close()
})

test('long messages are only accepted from signed-in users', async () => {
  const [member, visitor] = await Promise.all([server.connectAs('client@example.com'), server.connectAs()])
  const long = ['x'.repeat(300_000)]
  expect(await codeOf(member.askAnything('checkSubdomain', long))).toBe('tooLong')
  const answer = visitor.askAnything('checkSubdomain', long)
  expect(await Promise.race([answer, visitor.closed])).toBe(1009)
  member.close()
})

test('an unexpected error does not reveal its cause to the caller', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const insert = vi.spyOn(db.Activity, 'insert').mockImplementation(() => {
    throw new Error('the inner working')
  })
  const answer = owner.call('registerActivityInApp', 'x', 'browser', '1', 'Europe/Madrid', -60)
  await expect(answer).rejects.toMatchObject({ refusal: { code: 'failed' } })
  expect(encode(owner.messages)).not.toContain('inner working')
  expect(log).toHaveBeenCalled()
  insert.mockRestore()
  log.mockRestore()
})

test('a document disappears from a page when it stops matching, and returns when it matches again', async () => {
  const client = await server.connectAs('professional@example.com')
  await client.subscribe('clientProfileByID', CLIENT)
  const moveTo = (professionalId: string) =>
    transaction(() =>
      db.Clients.change(CLIENT, found => (found.subscriptionData.professionalId = professionalId)),
    )
  const { professionalId } = db.Clients.findOne(CLIENT)!.subscriptionData
  for (const [owner, seen] of [
    ['strangerProfessional', 0],
    [professionalId, 1],
  ] as const) {
    moveTo(owner)
    await vi.waitFor(() => expect(client.documents('Clients')).toHaveLength(seen))
  }
  client.close()
})

test('many unfinished messages cannot fill the memory, and a returning user can send a long message', async () => {
  const { token } = (await owner.call('signIn', 'professional@example.com', 'sample password')) as {
    token: string
  }
  const returning = await server.connectAs()
  const resumed = returning.call('resumeSignIn', token)
  // This call is too long for a visitor, and arrives before the server has handled the sign-in.
  const answer = codeOf(returning.askAnything('checkSubdomain', ['x'.repeat(900_000)]))
  await resumed
  expect(await answer).toBe('tooLong')

  const begin = async (email?: string) => {
    const line = await server.connectAs(email)
    line.sendStart('a message without an end')
    return line
  }
  const beginMany = async (email?: string) => {
    const lines: TestClient[] = []
    // The operating system resets connections if several hundred wait until a busy server accepts them.
    while (lines.length < 1100)
      lines.push(...(await Promise.all(Array.from({ length: 100 }, () => begin(email)))))
    let ended = 0
    for (const line of lines) void line.closed.then(() => ended++)
    await vi.waitFor(() => expect(ended).toBeGreaterThan(0))
    expect(ended).toBeLessThan(200)
    return lines
  }
  const members = await beginMany('client@example.com')
  const visitors = await beginMany()
  expect(await codeOf(returning.call('checkVersion'))).toBe('done')
  const newcomer = await server.connectAs()
  expect(
    await codeOf(newcomer.call('checkSubdomain', 'x-'.repeat(75))),
    'another page in the same network gets in',
  ).toBe('badSubdomain')
  for (const line of [returning, newcomer, ...members, ...visitors]) line.close()
})

test('connections that break during the handshake do not disturb the server', async () => {
  const { port, host } = new URL(server.address)
  for (const path of ['/socket', '/elsewhere'])
    for (let count = 0; count < 20; count++) {
      const line = connect(Number(port), '127.0.0.1')
      await once(line, 'connect')
      line.write(
        `GET ${path} HTTP/1.1\r\nHost: ${host}\r\nOrigin: http://elsewhere.example\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n`,
      )
      line.resetAndDestroy()
    }
  expect(await owner.call('checkVersion')).toBeTruthy()
})
