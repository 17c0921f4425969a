import { afterAll, beforeAll, expect, it } from 'vitest'
import { ACCOUNTS, clientId } from '../../demo/core'
import { mailsNewestFirst } from '../../mails/outbox'
import { db } from '../../store/store'
import { codeOf, PASSWORD, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

it('changes the address for signing in, and always leaves one that works', async () => {
  const { client, visitor } = server
  const signIn = (email: string) => codeOf(visitor.call('signIn', email, PASSWORD))
  expect(await codeOf(client.call('removeEmail', 'not an address'))).toBe('badEmail')
  expect(await codeOf(client.call('removeEmail', ACCOUNTS.professional))).toBe('emailTaken')
  expect(await client.call('removeEmail', 'new@example.com')).toEqual([{ address: ACCOUNTS.client }])
  expect(await signIn(ACCOUNTS.client), 'between the two calls').toBe('done')
  expect(await codeOf(client.call('addEmailClient', ACCOUNTS.professional))).toBe('emailTaken')
  await client.call('addEmailClient', ' New@example.com')
  expect(await signIn('new@example.com')).toBe('done')
  expect(await signIn(ACCOUNTS.client)).toBe('wrongSignIn')
  expect(db.Clients.findOne(clientId(0))!.personalData.email).toBe('new@example.com')
  expect(mailsNewestFirst()[0], 'the former address hears of it').toMatchObject({ to: ACCOUNTS.client })
})

it('lets clients change their own profile, but not their terms', async () => {
  const { client, collaborator } = server
  const _id = clientId(0)
  const before = db.Clients.findOne(_id)!
  const photo = db.Images.findOne({ userId: { $ne: before.userId } })!._id
  const wanted = { _id, nickName: 'Mari', language: 'en', mode: 'hybrid', archivedAt: new Date() } as const
  await client.call('updateClientAccount', wanted, photo, ['vip'])
  const { personalData, settings, subscriptionData, tags, imgId } = db.Clients.findOne(_id)!
  expect(personalData).toEqual({ ...before.personalData, nickName: 'Mari' })
  expect(settings?.language).toBe('en')
  expect([subscriptionData, tags, imgId]).toEqual([before.subscriptionData, before.tags, before.imgId])
  const other = { _id: clientId(1), name: 'X' }
  expect(await codeOf(client.call('updateClientAccount', other, false))).toBe('notFound')
  expect(await codeOf(collaborator.call('addEmailClient', 'other@example.com'))).toBe('notAllowed')
})
