import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { LIMITS } from '@/both/contract/define'
import { ACCOUNTS, clientId, PROFESSIONAL } from '../../demo/core'
import { countFor } from '../../connection/attempts'
import { mailsNewestFirst } from '../../mails/outbox'
import { db, transaction } from '../../store/store'
import { setNow } from '../../time/clock'
import {
  codeOf,
  confirmFromMail,
  newTrainer,
  PASSWORD,
  startTeamServer,
  STRANGER,
  type TestClient,
} from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

it('changes the email for signing in after the new one is confirmed, and ends the links to the old one', async () => {
  const { client, visitor } = server
  const signIn = (email: string) => codeOf(visitor.call('signIn', email, PASSWORD))
  expect(await codeOf(client.call('removeEmail', 'not an address'))).toBe('badEmail')
  expect(await codeOf(client.call('removeEmail', ACCOUNTS.professional))).toBe('emailTaken')
  expect(await client.call('removeEmail', 'new@example.com')).toEqual([{ address: ACCOUNTS.client }])
  expect(await signIn(ACCOUNTS.client), 'between the two calls').toBe('done')
  expect(await codeOf(client.call('addEmailClient', ACCOUNTS.professional))).toBe('emailTaken')
  await client.call('addEmailClient', ' New@example.com')
  expect(await signIn('new@example.com')).toBe('wrongSignIn')
  await visitor.call('sendResetPwdEmail', ACCOUNTS.client)
  const [, oldLink = ''] = /nueva-contrasena\/([\w-]+)/.exec(mailsNewestFirst()[0]!.html)!
  await confirmFromMail(visitor, 'new@example.com', PASSWORD)
  expect(await codeOf(visitor.call('resetPassword', oldLink, 'a good password'))).toBe('linkEnded')
  expect(await signIn('new@example.com')).toBe('done')
  expect(await signIn(ACCOUNTS.client)).toBe('wrongSignIn')
  expect(db.Clients.findOne(clientId(0))!.personalData.email).toBe('new@example.com')
  expect(mailsNewestFirst()[0], 'the previous email is informed').toMatchObject({ to: ACCOUNTS.client })
})

it('mails the link for a new email again, and refuses it after the change was canceled', async () => {
  const { stranger, visitor } = server
  const emailOf = () => db.Users.findOne({ email: 'stranger@example.com' })
  const mails = () => db.Outbox.find({ to: 'typo@example.com' }).length
  for (let asked = 0; asked < 2; asked++) await stranger.call('addEmail', 'typo@example.com')
  expect([mails(), emailOf()?.newEmail]).toEqual([2, 'typo@example.com'])
  await stranger.call('addEmail', 'stranger@example.com')
  expect(emailOf()?.newEmail).toBeUndefined()
  expect(await codeOf(confirmFromMail(visitor, 'typo@example.com'))).toBe('linkEnded')
  expect(await codeOf(visitor.call('confirmEmail', `${emailOf()!._id}.guessed`))).toBe('linkEnded')
})

it('limits the password mails to an email, and does not reveal whether it has an account', async () => {
  const { visitor } = server
  const ask = async (email: string) => {
    const codes = []
    for (let asked = 0; asked < 11; asked++)
      codes.push(await codeOf(visitor.call('sendResetPwdEmail', email)))
    return codes
  }
  const answers = await ask(ACCOUNTS.professional)
  expect(answers.slice(-2)).toEqual(['done', 'tooManyAttempts'])
  expect(await ask('nobody@example.com')).toEqual(answers)
  expect(await codeOf(signUpAs('nobody@example.com')), 'the email can still sign up').toBe('done')
})

const signUpAs = async (email: string) => {
  const visitor = await server.connectAs()
  await visitor.call('userSignup', email, PASSWORD)
  const trainer = newTrainer(email, email.replace(/\W/g, ''))
  await visitor.call('createProfessional', trainer, email, 'professional', 'es')
  await visitor.call('signIn', email, PASSWORD)
  return visitor
}

it('limits how much the unconfirmed accounts of a network can store together', async () => {
  const anybody = await signUpAs('anybody@example.com')
  const write = (who: TestClient) => codeOf(who.call('updateUserLanguage', 'en'))
  expect(await write(anybody)).toBe('done')
  countFor('127.0.0.1', 'storage', LIMITS.storage.atOnce - 1)
  const workout = { name: 'Largo', description: 'x'.repeat(10_000), exercises: [] }
  const codes = new Set<string>()
  for (let sent = 0; sent < 110; sent++) codes.add(await codeOf(anybody.call('addWorkoutPrivate', workout)))
  expect([...codes]).toEqual(['done', 'tooManyAttempts'])
  expect(await write(server.client), 'confirmed accounts are not limited').toBe('done')
  expect(await codeOf(server.visitor.call('signIn', STRANGER, PASSWORD))).toBe('done')
})

it('limits unconfirmed accounts like visitors, and lets them invite only after the confirmation', async () => {
  const [one, other] = [await signUpAs('one@example.com'), await signUpAs('other@example.com')]
  const _guest = { email: 'guest@example.com', name: 'Ana', surname: 'Ruiz', type: 'client' } as const
  expect(await codeOf(one.call('addGuest', { _guest }))).toBe('unconfirmed')
  expect(db.Outbox.find({ to: _guest.email })).toEqual([])

  const asked = (who: TestClient) => codeOf(who.call('removeEmail', 'somebody@example.com'))
  const codes = await Promise.all(Array.from({ length: LIMITS.lookups.atOnce }, () => asked(one)))
  expect(codes).toContain('tooManyAttempts')
  expect([await asked(one), await asked(other)]).toEqual(['tooManyAttempts', 'done'])
  await confirmFromMail(one, 'one@example.com')
  expect(await asked(one)).toBe('done')
  expect(await codeOf(one.call('addGuest', { _guest }))).toBe('done')
})

it('limits how many invitations a trainer can send at once', async () => {
  const invite = (at: number) =>
    server.owner.call('addGuest', {
      _guest: { email: `guest${at}@example.com`, name: 'Ana', surname: 'Ruiz', type: 'client' },
    })
  const codes = []
  for (let at = 0; at <= LIMITS.sentMails.atOnce; at++) codes.push(await codeOf(invite(at)))
  expect(codes.indexOf('tooManyAttempts')).toBe(LIMITS.sentMails.atOnce)
  expect(db.Guests.findOne({ email: `guest${LIMITS.sentMails.atOnce}@example.com` })).toBeUndefined()
})

it('lets clients change their own profile, but not their subscription or tags', async () => {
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

it('records when a user opens the application, and keeps only the latest record', async () => {
  const { client } = server
  const { userId } = db.Clients.findOne(clientId(0))!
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

it('cancels a requested change of email after some days, or after a new password', async () => {
  const { stranger, visitor } = server
  const email = 'thief@example.com'
  await stranger.call('addEmail', email)
  setNow(new Date(Date.now() + 3 * 24 * 3_600_000))
  expect(await codeOf(confirmFromMail(visitor, email)), 'after three days').toBe('linkEnded')

  await stranger.call('addEmail', email)
  await visitor.call('sendResetPwdEmail', STRANGER)
  const [, link = ''] = /nueva-contrasena\/([\w-]+)/.exec(mailsNewestFirst()[0]!.html)!
  await visitor.call('resetPassword', link, PASSWORD)
  expect(await codeOf(confirmFromMail(visitor, email)), 'after a new password').toBe('linkEnded')
  setNow(null)
  server.stranger = await server.connectAs(STRANGER)
})
