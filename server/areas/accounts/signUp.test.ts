import { afterAll, beforeAll, expect, test } from 'vitest'
import type { MethodArgs } from '@/both/contract'
import { now, setNow } from '../../time/clock'
import { outboxAsJson } from '../../mails/outbox'
import { db } from '../../store/store'
import { codeOf, newTrainer, PASSWORD, startTestServer, type TestClient } from '../../testing'

let server: Awaited<ReturnType<typeof startTestServer>>
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const linkFor = (to: string) => outboxAsJson(server.address).find(mail => mail.to === to)!.links[0]!
const partAfter = (link: string, path: string) => new URL(link).pathname.split(path)[1]!

const register = async (visitor: TestClient, email: string, business?: string) => {
  await visitor.call('userSignup', email, PASSWORD)
  return visitor.call('createProfessional', newTrainer(email, business), email, 'professional', 'en')
}

test('creates no account if the registration fails, so that the email stays free', async () => {
  const visitor = await server.connectAs()
  const email = 'new.owner@example.com'
  for (const wrong of ['new.owner', 'a@example.com, b@example.com', 'a@example.com\nBcc: b@example.com'])
    expect(await codeOf(register(visitor, wrong))).toBe('badEmail')
  expect(await codeOf(register(visitor, email, 'De mo'))).toBe('subdomainTaken')
  expect(await visitor.call('checkValidEmail', { email })).toBe(true)
  const id = await register(visitor, email, 'Fresh Start 24')
  expect(db.Professionals.findOne(id)!.personalData).toMatchObject({ subdomain: 'freshstart24', email })

  await visitor.call('signIn', email, PASSWORD)
  const examples = { 'subscriptionData.professionalId': id, 'personalData.demo': true }
  expect(db.Clients.count({ ...examples, 'evolution.metrics.name': 'Body weight' })).toBe(2)
  expect(db.Professionals.findOne(id)!.notifications?.chat).toBe(false)
  // The sample clients of the new trainer do not complete any of the trainer's first steps, and are not listed as
  // behind their plan.
  expect(await visitor.call('getFirstStepsDone')).toEqual([])
  await visitor.subscribe('allClientsToDashboardPT', 'behind', 20)
  expect(visitor.documents('Clients')).toEqual([])
})

test('refuses to finish the sign-up of another connection', async () => {
  const [one, other] = await Promise.all([server.connectAs(), server.connectAs()])
  const email = 'watched@example.com'
  await one!.call('userSignup', email, PASSWORD)
  const taken = other!.call('createProfessional', newTrainer(email), email, 'professional', 'es')
  expect(await codeOf(taken)).toBe('signUpFirst')
  expect(await codeOf(one!.call('userSignup', 'client@example.com', PASSWORD))).toBe('emailTaken')
})

test('lets one person join the team that has sent an invitation', async () => {
  const guestId = partAfter(linkFor('teresa.roldan@example.com'), '/invitacion/')
  const visitor = await server.connectAs()
  await visitor.subscribe('guestExposed', guestId)
  const guest = visitor.documents('Guests')[0]!
  const join = async (email: string) => {
    await visitor.call('userSignup', email, PASSWORD)
    const info: MethodArgs<'createCollaborator'>[0] = {
      guestId,
      personalData: { name: 'TERESA', surname: 'ROLDÁN', email, images: { profileId: null } },
      subscriptionData: {
        teamProfessional: 'strangerProfessional',
        status: 'active',
        compliance: { day: 0, week: 0, month: 0 },
      },
      notifications: { chat: false, tasks: false },
      preferences: { settings: { language: 'en' } },
    }
    await visitor.call('createCollaborator', info, guest, email, 'collaborator')
    await visitor.call('signIn', email, PASSWORD)
  }
  const owner = await server.connectAs('professional@example.com')
  const asClient = { email: 'teresa@example.com', name: 'Teresa', surname: 'Roldán', type: 'client' as const }
  await owner.call('addGuest', { _guest: asClient })
  await join('teresa@example.com')
  expect(db.Guests.findOne(asClient), 'the client invitation is closed').toHaveProperty('enrolledAt')
  const member = db.Professionals.findOne({ guestId })!
  expect(member.subscriptionData?.teamProfessional).toBe('sampleProfessional')
  expect(db.Users.findOne(member.userId!)?.roles).toEqual(['collaborator'])
  expect(linkFor('professional@example.com')).toContain('/equipo')
  expect(visitor.documents('Guests')).toEqual([])
  expect(await codeOf(join('second@example.com'))).toBe('invitationUsed')
})

test('accepts a link for a new password once within an hour, and ends the old sign-ins', async () => {
  const email = 'client@example.com'
  const [visitor, owner] = await Promise.all([server.connectAs(), server.connectAs(email)])
  const mails = db.Outbox.count()
  await visitor!.call('sendResetPwdEmail', 'nobody@example.com')
  expect(db.Outbox.count()).toBe(mails)

  await visitor!.call('sendResetPwdEmail', ' Client@example.com')
  const late = partAfter(linkFor(email), '/nueva-contrasena/')
  setNow(new Date(now().getTime() + 3_601_000))
  expect(await codeOf(visitor!.call('resetPassword', late, 'brand new'))).toBe('linkEnded')

  await visitor!.call('sendResetPwdEmail', email)
  const token = partAfter(linkFor(email), '/nueva-contrasena/')
  expect(await visitor!.call('passwordResetAccount', token)).toEqual({ email })
  expect(await visitor!.call('resetPassword', token, 'brand new')).toEqual({ roles: ['client'] })
  expect(await owner!.closed).toBe(4401)
  expect(await codeOf(visitor!.call('resetPassword', token, 'once more'))).toBe('linkEnded')
  expect(await codeOf(visitor!.call('signIn', email, PASSWORD))).toBe('wrongSignIn')
  await visitor!.call('signIn', email, 'brand new')
  setNow(null)
})
