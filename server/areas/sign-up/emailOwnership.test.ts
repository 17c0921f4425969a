import { afterAll, expect, test, vi } from 'vitest'
import { LIMITS } from '@/both/contract/define'
import { signUpRecord } from '@/both/newClientRecord'
import { countFor } from '../../connection/attempts'
import { ACCOUNTS, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { letter, writeTo } from '../../mails/letter'
import { mailsNewestFirst, sendMail } from '../../mails/outbox'
import { db, transaction } from '../../store/store'
import { now, setNow } from '../../time/clock'
import { answersOf, codeOf, confirmFromMail, startTeamServer, type TestClient } from '../../testing'
import type { Mail } from '../../store/serverTables'
import type { PasswordHash } from '../accounts/passwords'

// The tests need no real hashes, which are slow to calculate on purpose.
vi.mock(import('../accounts/passwords'), () => ({
  hashPassword: async password => password as PasswordHash,
  isPassword: async (password, hash) => password === hash,
}))

const server = await startTeamServer()
afterAll(server.stop)
const ELSEWHERE = 'strangerProfessional'
transaction(() =>
  db.Professionals.change(ELSEWHERE, own => {
    own.personalData = { ...own.personalData, subdomain: 'elsewhere' }
  }),
)

const stored = (id: string) => db.Clients.findOne(id)!
const trainerOf = (team: string) => (team === PROFESSIONAL ? server.owner : server.stranger)
const signUp = async (
  email: string,
  password: string,
  team = PROFESSIONAL,
  link = '/checkout-form/any',
  tags?: string[],
) => {
  const phone = await server.connectAs()
  await phone.call('userSignup', email, password)
  const record = signUpRecord(answersOf(email, { originURL: `http://example.com${link}` }), tags)
  const id = await phone.call('createClient', record, team, email, 'client')
  await phone.call('signIn', email, password)
  return { id, phone }
}
const add = (email: string, team = PROFESSIONAL) => {
  const record = { personalData: { email, name: 'Ana', surname: 'Mas' }, subscriptionData: {}, evolution: {} }
  return trainerOf(team).call('createClient', record, team, email, 'clientInvitation')
}
const sendAccess = (_id: string) =>
  trainerOf(stored(_id).subscriptionData.professionalId).call('sendMailInvitation', {
    _clientInfo: { _id },
    sendPassword: true,
  })
const addWithAccess = async (email: string, team?: string) => {
  const id = await add(email, team)
  await sendAccess(id)
  return { id }
}

const linksTo = (email: string) =>
  mailsNewestFirst()
    .filter(({ to }) => to === email)
    .flatMap(({ html }) =>
      [...html.matchAll(/href="([^"]+)"/g)].map(([, path]) => path!.replaceAll('&amp;', '&')),
    )
const tokenIn = (link: string) => /nueva-contrasena\/([\w-]+)/.exec(link)?.[1]
/** Whether this link from a mail still works: to sign up, or to sign in to an existing account. */
async function isOpen(link: string, email: string) {
  const { visitor } = server
  const [, seal] = /correo\/([\w.-]+)/.exec(link) ?? []
  const [, proof] = /proof=([\w-]+)/.exec(link) ?? []
  const token = tokenIn(link)
  if (token) return (await codeOf(visitor.call('passwordResetAccount', token))) === 'done'
  if (seal)
    return visitor.call('confirmEmail', seal).then(
      ({ wayIn }) => !!wayIn,
      () => false,
    )
  return !!proof && visitor.call('checkEmailNotExist', { email, professionalId: PROFESSIONAL, proof })
}

const OWN = 'password of Ana'
/** Signs up, or chooses a password, by the link in the newest mail to this address. */
async function goOn(email: string) {
  const [link = ''] = linksTo(email)
  const token = tokenIn(link)
  if (token) await server.visitor.call('resetPassword', token, OWN)
  else await signUp(email, OWN, PROFESSIONAL, link)
}

/**
 * Ways in which an email address can have an account before its real owner signs up. Each function creates the account,
 * and returns the id of its client. If the account belongs to a stranger, also returns the stranger's connection, which
 * is signed in.
 */
const HOLDERS: Record<string, (email: string) => Promise<{ id: string; phone?: TestClient }>> = {
  'a stranger here': email => signUp(email, 'of a stranger'),
  'a stranger elsewhere': email => signUp(email, 'of a stranger', ELSEWHERE),
  'this team': email => addWithAccess(email),
  'another team': email => addWithAccess(email, ELSEWHERE),
}
/**
 * The calls that send a mail to the real owner of the email address. The owner can sign up with the link in this mail.
 */
const WAYS: Record<string, (email: string, known: string) => Promise<unknown>> = {
  access: async (email, known) =>
    sendAccess(stored(known).subscriptionData.professionalId === PROFESSIONAL ? known : await add(email)),
  invitation: email =>
    server.owner.call('addGuest', { _guest: { email, name: 'Ana', surname: 'Mas', type: 'client' } }),
  signUp: email => server.visitor.call('inviteAgain', { email, professionalId: PROFESSIONAL }),
  password: email => server.visitor.call('sendResetPwdEmail', email),
}
const [SAME, NEW] = ['existing client', 'new client']

test.each([
  ['a stranger here', { access: SAME, invitation: 'alreadyClient', signUp: NEW, password: SAME }],
  ['a stranger elsewhere', { access: NEW, invitation: NEW, signUp: NEW, password: SAME }],
  ['this team', { access: SAME, invitation: 'alreadyClient', signUp: SAME, password: SAME }],
  ['another team', { access: 'emailTaken', invitation: 'emailTaken', signUp: NEW, password: SAME }],
])(
  'gives access only to the real owner of an email address that %s has used, and deletes no client',
  async (holder, ways) => {
    const found: Record<string, string> = {}
    for (const way of Object.keys(ways)) {
      const email = `${holder}.${way}@example.com`.replaceAll(' ', '.').toLowerCase()
      const { id, phone } = await HOLDERS[holder]!(email)
      const note = { client: id, note: 'Operada de rodilla' }
      await trainerOf(stored(id).subscriptionData.professionalId).call('addNote', note)
      const code = await codeOf(WAYS[way]!(email, id))
      if (code !== 'done') {
        found[way] = code
        continue
      }
      const before = linksTo(email)
      const [{ text }] = mailsNewestFirst() as [Mail]
      await goOn(email)

      const own = await server.connectAs()
      const { userId } = await own.call('signIn', email, OWN)
      found[way] = stored(id).userId === userId ? SAME : NEW
      expect(/perderá/.test(text), `${way} says whether an account loses the address`).toBe(
        found[way] === NEW,
      )
      expect(stored(id).personalData.email, way).toBe(found[way] === SAME ? email : '')
      expect(db.Notes.findOne({ clientId: id, note: note.note }), way).toBeDefined()
      expect(await codeOf(server.visitor.call('signIn', email, 'of a stranger')), way).toBe('wrongSignIn')
      for (const link of before) expect(await isOpen(link, email), `${way} ${link}`).toBe(false)
      if (phone && found[way] === SAME) expect(await phone.closed, way).toBe(4401)
      if (!phone || found[way] === SAME) continue
      await phone.subscribe('clientProfileByUserIdBasic', userId)
      await phone.subscribe('clientProfileByUserIdBasic', stored(id).userId!)
      expect(
        phone.documents('Clients').map(({ _id }) => _id),
        way,
      ).toEqual([id])
    }
    expect(found).toEqual(ways)
  },
)

test.each<[who: string, code: string, comeAbout: (email: string) => ReturnType<(typeof HOLDERS)[string]>]>([
  ['has not signed in yet', 'done', email => addWithAccess(email)],
  [
    'has opened the link without choosing a password',
    'done',
    async email => {
      const added = await addWithAccess(email)
      await isOpen(linksTo(email)[0]!, email)
      return added
    },
  ],
  [
    'has lost the address to its real owner',
    'done',
    async email => {
      const stranger = await signUp(email, 'of a stranger')
      await WAYS.signUp!(email, stranger.id)
      await goOn(email)
      return stranger
    },
  ],
  [
    'has chosen a password',
    'ownEmail',
    async email => {
      const added = await addWithAccess(email)
      await goOn(email)
      return added
    },
  ],
  ['has signed up without the team', 'ownEmail', email => signUp(email, OWN)],
])('lets a team correct the email address of a client who %s: %s', async (who, code, comeAbout) => {
  const [former, right] = ['former', 'right'].map(name => `${name}.${who.replace(/\W+/g, '.')}@example.com`)
  const { id, phone } = await comeAbout(former!)
  const before = linksTo(former!)
  transaction(() => sendMail({ to: former!, subject: 'Tu sesión del lunes', html: '' }))
  const correct = (who: TestClient) =>
    codeOf(who.call('updateClientAccount', { _id: id, email: right }, false))
  transaction(() =>
    db.Clients.change(id, ({ subscriptionData }) => {
      subscriptionData.collaboratorId = [COLLABORATORS[0]!]
    }),
  )
  expect(await correct(server.collaborator), 'collaborators could sign in as the client').toBe('ownerSettles')
  const given = await correct(server.owner)
  expect([given, stored(id).personalData.email]).toEqual([code, code === 'done' ? right : former])
  if (code !== 'done') return

  if (phone) {
    expect(await phone.closed, 'the former user is signed out').toBe(4401)
    expect(await codeOf(server.visitor.call('signIn', right!, 'of a stranger'))).toBe('wrongSignIn')
    expect(tokenIn(linksTo(right!)[0]!), 'a link to sign in again').toBeDefined()
  }
  for (const link of before) expect(await isOpen(link, former!), link).toBe(false)
  expect(db.WaitingMails.find({ to: former }), 'no mails wait for the former address').toEqual([])
  await sendAccess(id)
  await goOn(right!)
  const { userId } = await (await server.connectAs()).call('signIn', right!, OWN)
  expect(stored(id).userId).toBe(userId)
})

test('sends a business no mails to a person who has confirmed the address for another business only', async () => {
  const email = 'two.businesses@example.com'
  const { phone } = await signUp(email, OWN)
  const _id = await add(email, ELSEWHERE)
  await confirmFromMail(phone, email)
  const { length } = linksTo(email)
  const print = server.stranger.call(
    'sendPrint',
    { _id },
    undefined,
    '<a href="http://example.com">News</a>',
    '',
  )
  expect(await codeOf(print)).toBe('unconfirmedEmail')
  transaction(() => writeTo(stored(_id), letter('clients.newStart')))
  expect(linksTo(email)).toHaveLength(length)
})

test('keeps mails for an invited person until the confirmation, although a deleted account had the same address', async () => {
  const email = 'invited.later@example.com'
  const stranger = await signUp(email, 'of a stranger')
  const _id = await add(email, ELSEWHERE)
  await server.owner.call('deleteClient', stranger.id)
  transaction(() => writeTo(stored(_id), letter('clients.newStart')))
  expect(db.WaitingMails.count({ to: email })).toBe(1)
})

test('gives the invited person the services, although a stranger has signed up with the address before', async () => {
  const email = 'invited@example.com'
  const chosen = { services: ['Nutrición'], collaboratorId: [COLLABORATORS[0]!] }
  const person = { email, name: 'Ana', surname: 'Mas', type: 'client' as const }
  await server.owner.call('addGuest', { _guest: { ...person, ...chosen } })
  await signUp(email, 'of a stranger')
  await WAYS.signUp!(email, '')
  await goOn(email)
  expect(db.Clients.find({ 'personalData.email': email })).toMatchObject([
    {
      personalData: { services: chosen.services },
      subscriptionData: { collaboratorId: chosen.collaboratorId },
    },
  ])
})

const held = { tags: ['maratón 2027'], services: ['Nutrición'] }
const invite = async (email: string) => {
  const person = { email, name: 'Ana', surname: 'Mas', type: 'client' as const }
  await server.owner.call('addGuest', { _guest: { ...person, ...held } })
  return linksTo(email)[0]!
}
const gets = (id: string) => ({ tags: stored(id).tags, services: stored(id).personalData.services })

test('keeps tags and services of an invitation when the email address is corrected, and adds those of the new address', async () => {
  const [wrong, right, invited] = ['wrong', 'corrected', 'asked'].map(name => `${name}@example.com`)
  const correct = (_id: string, email: string) =>
    server.owner.call('updateClientAccount', { _id, email, phone: '600' }, false, ['online'])

  const toWrong = await invite(wrong!)
  const id = await add(wrong!)
  expect(gets(id)).toEqual(held)
  await correct(id, right!)
  expect(await codeOf(signUp(wrong!, OWN, PROFESSIONAL, toWrong, held.tags))).toBe('linkEnded')
  const reader = await signUp(wrong!, OWN, PROFESSIONAL, '/checkout-form/demo', held.tags)
  expect(gets(reader.id), 'a person at the wrong address gets nothing').toEqual({
    tags: [],
    services: ['No especificado'],
  })

  await invite(invited!)
  const mistyped = await add('mistyped@example.com')
  await correct(mistyped, invited!)
  expect(gets(mistyped)).toEqual({ ...held, tags: ['online', ...held.tags] })
})

const opensAt = (email: string, link: string) => {
  const originURL = `http://example.com${link}`
  return codeOf(server.visitor.call('inviteAgain', { email, professionalId: PROFESSIONAL, originURL }))
}

test('gives the tags and services of an invitation once, and ends it when the client is deleted', async () => {
  const email = 'again@example.com'
  const link = await invite(email)
  const { id, phone } = await signUp(email, OWN, PROFESSIONAL, link, held.tags)
  expect(gets(id)).toEqual(held)
  await phone.call('addEmailClient', 'moved@example.com')
  await confirmFromMail(phone, 'moved@example.com')
  const second = await signUp(email, OWN, PROFESSIONAL, link, held.tags)
  expect(gets(second.id), 'tags and services were already given').toEqual({
    tags: [],
    services: ['No especificado'],
  })
  await server.owner.call('deleteClient', second.id)
  expect(await codeOf(signUp(email, OWN, PROFESSIONAL, link, held.tags))).toBe('linkEnded')
  expect(await opensAt(email, link), 'the page says so before the questions').toBe('linkEnded')
})

test('keeps the invitation when a stranger with the same email address is deleted', async () => {
  const email = 'waits@example.com'
  const link = await invite(email)
  const stranger = await signUp(email, 'of a stranger')
  await server.owner.call('deleteClient', stranger.id)
  const { id } = await signUp(email, OWN, PROFESSIONAL, link, held.tags)
  expect(gets(id)).toEqual(held)
})

test('ends the link of an invitation that the owner withdraws', async () => {
  const email = 'withdrawn@example.com'
  const link = await invite(email)
  expect(await opensAt(email, link)).toBe('done')
  const { _id } = db.Guests.findOne({ email })!
  await server.stranger.call('withdrawInvitation', _id)
  expect(await opensAt(email, link), 'another team cannot withdraw it').toBe('done')
  await server.owner.call('withdrawInvitation', _id)
  expect(await opensAt(email, link)).toBe('linkEnded')
  await add(email)
  expect(await opensAt(email, link), 'the added client gets the access by mail').toBe('done')
  await goOn(email)
  expect(await opensAt(email, link), 'the client can sign in').toBe('done')
})

test('limits corrections of email addresses, because they reveal who has an account', async () => {
  const id = await add('asks@example.com')
  setNow(new Date(now().getTime() + 24 * 3_600_000))
  countFor(db.Users.findOne({ email: ACCOUNTS.professional })!._id, 'lookups', LIMITS.lookups.atOnce)
  const asked = server.owner.call('updateClientAccount', { _id: id, email: 'has.one@example.com' }, false)
  expect(await codeOf(asked)).toBe('tooManyAttempts')
  setNow(null)
})
