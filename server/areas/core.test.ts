import { afterAll, expect, test, vi } from 'vitest'
import { setNow } from '../time/clock'
import { CLIENT, COLLABORATORS, PROFESSIONAL } from '../demo/core'
import { db, transaction } from '../store/store'
import { codeOf, startTeamServer, type TestClient } from '../testing'

const server = await startTeamServer()
const { owner, collaborator, client, stranger, visitor } = server
afterAll(server.stop)

const seen = async (
  who: TestClient,
  collection: 'Clients' | 'Professionals',
  ask: () => Promise<() => void>,
) => {
  const end = await ask()
  const ids = who.documents(collection).map(({ _id }) => _id)
  end()
  return ids
}

test('the professional of a sub-domain is public by the agreed fields only, for everyone alike', async () => {
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, found => {
      Object.assign(found, {
        paymentsData: { stripe_user_id: 'acct', balance: 7 },
        consents: {},
        landingInfo: {},
      })
      found.personalData!.images = { logoId: 'logo', profileId: 'face' }
    }),
  )
  for (const who of [visitor, stranger]) {
    await who.subscribe('exposedProfessionalBySubdomain', 'demo')
    expect(who.documents('Professionals')).toEqual([
      {
        _id: PROFESSIONAL,
        personalData: {
          subdomain: 'demo',
          business: 'Moreno Coaching',
          colorBackground: '#0f766e',
          colorText: '#ffffff',
          headerDegraded: false,
          images: { logoId: 'logo' },
        },
        preferences: {
          settings: { language: 'es' },
          payments: { currency: 'eur' },
          signUpQuestions: expect.objectContaining({ objective1: 'Perder peso' }),
        },
        paymentsData: { stripe_user_id: 'acct' },
      },
    ])
  }
  const rename = (subdomain: string) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, found => (found.personalData!.subdomain = subdomain)),
    )
  rename('other')
  await vi.waitFor(() => expect(visitor.documents('Professionals')).toEqual([]))
  rename('demo')
  await vi.waitFor(() => expect(visitor.documents('Professionals')).toHaveLength(1))

  const unmatched = await server.connectAs()
  for (const subdomain of [undefined, '', 'Demo', 'demo ', 'nobody']) {
    await unmatched.subscribe('exposedProfessionalBySubdomain', subdomain)
  }
  expect(unmatched.messages.map(({ type }) => type)).toEqual(Array(5).fill('ready'))
})

test('an owner sees the clients of the team, a collaborator the assigned ones, a client only itself', async () => {
  const ofTeam = { 'subscriptionData.professionalId': PROFESSIONAL }
  const assigned = { ...ofTeam, 'subscriptionData.collaboratorId': COLLABORATORS[0] }
  for (const [who, selector] of [
    [owner, ofTeam],
    [collaborator, assigned],
  ] as const) {
    const expected = db.Clients.find(selector).map(({ _id }) => _id)
    expect(await seen(who, 'Clients', () => who.subscribe('allClientsStatic'))).toEqual(expected)
  }
  const cases: [TestClient, string, string[]][] = [
    [owner, CLIENT, [CLIENT]],
    [owner, 'strangerClient', []],
    [collaborator, CLIENT, [CLIENT]],
    [collaborator, 'sampleClient02', []],
    [client, CLIENT, [CLIENT]],
    [client, 'sampleClient02', []],
    [stranger, CLIENT, []],
    [stranger, 'strangerClient', ['strangerClient']],
  ]
  for (const [who, id, expected] of cases) {
    expect(await seen(who, 'Clients', () => who.subscribe('clientProfileByID', id))).toEqual(expected)
  }
  for (const who of [client, visitor]) {
    expect(await codeOf(who.subscribe('allClientsStatic'))).toMatch(/notAllowed|notSignedIn/)
  }
  const { userId } = db.Clients.findOne(CLIENT)!
  expect(await seen(client, 'Clients', () => client.subscribe('clientProfileByUserIdBasic', userId))).toEqual(
    [CLIENT],
  )
  expect(await seen(owner, 'Clients', () => owner.subscribe('clientProfileByUserIdBasic', userId))).toEqual(
    [],
  )
  expect(await seen(client, 'Professionals', () => client.subscribe('singleProfessionalForClient'))).toEqual([
    PROFESSIONAL,
  ])
})

test('the team is told to its members only', async () => {
  const { userId } = db.Professionals.findOne(PROFESSIONAL)!
  for (const who of [owner, collaborator]) {
    expect(await who.call('findTeamProf', PROFESSIONAL)).toMatchObject({ userId })
    for (const asked of [{ userId: userId! }, { profId: PROFESSIONAL }]) {
      const team = await who.call('allCollaborators', asked)
      expect(team.map(({ _id }) => _id)).toEqual(COLLABORATORS)
    }
  }
  expect(await stranger.call('allCollaborators', { profId: 'strangerProfessional' })).toEqual([])
  for (const who of [stranger, client, visitor]) {
    await expect(who.call('findTeamProf', PROFESSIONAL)).rejects.toThrow(/notAllowed|notSignedIn/)
    await expect(who.call('allCollaborators', { profId: PROFESSIONAL })).rejects.toThrow(
      /notAllowed|notSignedIn/,
    )
  }
})

test('a use of the application belongs to whoever is signed in, and only the latest is kept', async () => {
  const { userId } = db.Clients.findOne(CLIENT)!
  const stored = [3, 1, 2].map(day => ({ userId, date: new Date(2025, 0, day), timeZone: 'Asia/Tokyo' }))
  transaction(() => stored.forEach(use => db.Activity.insert(use)))
  for (const version of ['1.0_7', '1.1_7'])
    await client.call('registerActivityInApp', 'somebody else', 'browser', version, 'Europe/Madrid', -60)
  expect(db.Activity.find({ userId })).toMatchObject([{ version: '1.1_7', timeZone: 'Europe/Madrid' }])
  const gone = db.Professionals.findOne(PROFESSIONAL)!.userId!
  transaction(() => stored.forEach(use => db.Activity.insert({ ...use, userId: gone })))
  setNow(new Date(Date.now() + 2 * 86_400_000))
  setNow(null)
  await vi.waitFor(() =>
    expect(db.Activity.find({ userId: gone })).toMatchObject([{ date: new Date(2025, 0, 3) }]),
  )
})
