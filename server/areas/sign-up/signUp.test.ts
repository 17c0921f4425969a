import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import { checkoutPath } from '@/both/checkoutLink'
import { encode } from '@/both/codec'
import { LIMITS } from '@/both/contract/define'
import { signUpRecord } from '@/both/newClientRecord'
import { BODY_WEIGHT } from '@/both/storedWords'
import { countFor, modestPagesOf } from '../../connection/attempts'
import { ACCOUNTS, CLIENT, clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { isUnconfirmedAddress, mailsNewestFirst } from '../../mails/outbox'
import { db, transaction } from '../../store/store'
import { now, setNow } from '../../time/clock'
import {
  answersOf,
  codeOf,
  confirmFromMail,
  newTrainer,
  startTeamServer,
  type TestClient,
} from '../../testing'
import { askMissingQuestions, confirmAddress, proofOf } from '../accounts'
import { tellPlanNews } from '../clients'
import { stopRenewal } from '../payments'
import { calculatedClientsOfTeam } from '../sharing'
import { addPlan, at, buy } from '../../testingPlans'
import { signUpClient } from '.'

const server = await startTeamServer()
const { owner, client, visitor } = server
afterAll(server.stop)

const stored = (id: string) => db.Clients.findOne(id)!
const notesOf = (id: string) => db.Notes.find({ clientId: id }).map(({ note }) => note)
const ELSEWHERE = 'strangerProfessional'
const signUp = async (
  email: string,
  tags?: string[],
  originURL?: string,
  who?: TestClient,
  team = PROFESSIONAL,
) => {
  const phone = who ?? (await server.connectAs())
  await phone.call('userSignup', email, 'own password')
  const record = signUpRecord(answersOf(email, originURL ? { originURL } : {}), tags)
  return phone.call('createClient', record, team, email, 'client')
}
const signUpElsewhere = (email: string) => signUp(email, [], undefined, undefined, ELSEWHERE)
/** Returns the link of the newest mail, by which its reader can sign up. */
const mailedLink = () => {
  const [, path = ''] = /href="([^"]*proof=[^"]*)"/.exec(mailsNewestFirst()[0]!.html)!
  return `http://example.com${path.replaceAll('&amp;', '&')}`
}
const lead = (_email: string, _typeLead: 'gender' | 'goal') =>
  visitor.call('saveLead', {
    _email,
    _name: 'Zoë',
    _surname: '',
    _profId: PROFESSIONAL,
    _product: { _id: 'samplePlan1' },
    _typeLead,
    _idLead: 'any',
  })

test('gives an invited client the services, trainers and tags of the invitation', async () => {
  const email = 'guest@example.com'
  const _guest = {
    email: 'Guest@example.com',
    name: 'Zoë',
    surname: 'King & Co',
    type: 'client' as const,
    tags: ['online', 'maratón 2027'],
    services: ['Nutrición'],
    collaboratorId: [COLLABORATORS[0]!, 'stranger'],
  }
  await owner.call('addGuest', { _guest: { ..._guest, name: 'Zoe' } })
  const { url } = await owner.call('addGuest', { _guest })
  await owner.subscribe('allGuests', 'client')
  expect(owner.documents('Guests')).toContainEqual(expect.objectContaining({ email, url }))
  expect(db.Guests.find({ email }), 'a second invitation replaces the first').toMatchObject([{ name: 'Zoë' }])
  const link = new URL(url, 'http://example.com')
  expect([link.pathname, Object.fromEntries(link.searchParams)]).toEqual([
    '/checkout-form/demo',
    {
      product: 'invitation',
      email,
      name: 'Zoë',
      surname: 'King & Co',
      'tags[0]': 'online',
      'tags[1]': 'maratón 2027',
    },
  ])
  expect(mailsNewestFirst()[0]).toMatchObject({ to: email, text: expect.stringContaining('Zoë') })

  await lead(email, 'gender')
  await lead(` ${email}`, 'goal')
  expect(db.Leads.find({ email })).toMatchObject([{ type: 'goal', product: { _id: 'samplePlan1' } }])

  const mailed = /href="([^"]*proof=[^"]*)"/.exec(mailsNewestFirst()[0]!.html)![1]!.replaceAll('&amp;', '&')
  const id = await signUp(email, ['Online', 'maratón 2027', 'unknown'], `http://example.com${mailed}`)
  expect(stored(id)).toMatchObject({
    personalData: { services: ['Nutrición'], parQ: ['no', 'no', 'si', 'no', 'no', 'no', 'no'] },
    subscriptionData: {
      plan_name: 'Invitado',
      collaboratorId: [COLLABORATORS[0]],
      configChat: { numLimitChat: 30, msgPendingSend: 30 },
    },
  })
  expect([...stored(id).tags!].sort()).toEqual(['maratón 2027', 'online'])
  expect(notesOf(id)).toContain('Objetivo al registrarse: Fuerza Levantar más')
  expect(mailsNewestFirst().slice(0, 2)).toMatchObject([
    { to: ACCOUNTS.professional, html: expect.stringContaining(`/clientes/${id}/informacion`) },
    { to: email, html: expect.stringContaining('/acceso?subdomain=demo') },
  ])
  expect(db.Guests.findOne({ email })!.enrolledAt).toBeInstanceOf(Date)
  expect(db.Leads.find({ email })).toEqual([])
  await lead(email, 'gender')
  expect(db.Leads.find({ email })).toEqual([])
})

test('closes the invitation and the unfinished sign-up of a person whom the trainer adds as a client', async () => {
  const email = 'both@example.com'
  const chosen = { tags: ['online'], services: ['Nutrición'] }
  await owner.call('addGuest', { _guest: { email, name: 'Ana', surname: 'Mas', type: 'client', ...chosen } })
  await lead(email, 'goal')
  const record = { personalData: { name: 'Ana', surname: 'Mas', email }, subscriptionData: {}, evolution: {} }
  const id = await owner.call('createClient', record, PROFESSIONAL, email, 'clientInvitation')
  expect(stored(id!)).toMatchObject({ tags: chosen.tags, personalData: { services: chosen.services } })
  expect(db.Guests.find({ email })).toMatchObject([{ enrolledAt: expect.any(Date) }])
  expect(db.Leads.find({ email })).toEqual([])
})

test('gives the tags of both invitations to a client who signs up by the first one', async () => {
  const person = { email: 'twice@example.com', name: 'Ana', surname: 'Mas', type: 'client' as const }
  await owner.call('addGuest', { _guest: { ...person, tags: ['online'] } })
  const first = mailedLink()
  await owner.call('addGuest', { _guest: { ...person, tags: ['maratón 2027'] } })
  expect(stored(await signUp(person.email, ['online'], first)).tags).toEqual(['online', 'maratón 2027'])
})

test.each([
  ['first', 0],
  ['last', 1],
])(
  'runs the automations of the tag of the last invitation, with the link of the %s one',
  async (which, used) => {
    const services = { online: ['Nutrición'], 'maratón 2027': ['Entrenamiento'] }
    const person = { email: `${which}@example.com`, name: 'Ana', surname: 'Mas', type: 'client' as const }
    const links: string[] = []
    for (const [name, given] of Object.entries(services)) {
      const { _id, automations } = db.Tags.findOne({ name, professionalId: PROFESSIONAL })!
      const setAutomations = (wanted: typeof automations) =>
        transaction(() => db.Tags.change(_id, tag => (tag.automations = wanted)))
      setAutomations([{ type: 'clientServices', services: given }])
      onTestFinished(() => void setAutomations(automations))
      await owner.call('addGuest', { _guest: { ...person, tags: [name] } })
      links.push(mailedLink())
    }
    const link = links[used]!
    const tags = [...new URL(link).searchParams].flatMap(([key, name]) =>
      key.startsWith('tags') ? name : [],
    )
    const client = stored(await signUp(person.email, tags, link))
    expect(client.personalData.services).toEqual(services['maratón 2027'])
    expect([...client.tags!].sort()).toEqual(['maratón 2027', 'online'])
  },
)

test('accepts the tags of a link only if the team has created the link', async () => {
  const seal = await owner.call('sealTags', ['online', 'maratón 2027'])
  const linkWith = (seal: string) => `http://example.com/checkout-form/demo?seal=${seal}`
  const cases: [tags: string[], link: string | undefined, gets: string[]][] = [
    [['online', 'maratón 2027'], linkWith(seal), ['maratón 2027', 'online']],
    [['maratón 2027'], linkWith(seal), []],
    [['maratón 2027'], linkWith('guessed'), []],
    [['maratón 2027'], undefined, []],
    [['Online'], undefined, ['online']],
  ]
  for (const [at, [tags, link, gets]] of cases.entries())
    expect([...stored(await signUp(`tagged${at}@example.com`, tags, link)).tags!].sort()).toEqual(gets)
  expect(await codeOf(client.call('sealTags', ['online']))).toBe('notAllowed')
})

test('gives the tags of a personal invitation only to the invited person', async () => {
  const _guest = {
    email: 'vip@example.com',
    name: 'Ana',
    surname: 'Mas',
    type: 'client' as const,
    tags: ['maratón 2027'],
  }
  const { url } = await owner.call('addGuest', { _guest })
  const tagsOf = async (email: string) =>
    stored(await signUp(email, _guest.tags, `http://example.com${url}`)).tags
  expect(await tagsOf('friend@example.com')).toEqual([])
  expect(await tagsOf(_guest.email)).toEqual(_guest.tags)
})

test('merges the invitations of two team members, but lets only the owner change who looks after the client', async () => {
  const { collaborator } = server
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, ({ preferences }) => {
      Object.assign(preferences!.colab!, { addNewClientsCol: true })
    }),
  )
  const [mine, theirs] = [COLLABORATORS[0]!, COLLABORATORS[1]!]
  const person = { email: 'shared@example.com', name: 'Ana', surname: 'Mas', type: 'client' as const }
  const invitation = () => db.Guests.findOne({ email: person.email })!
  const invite = (who: TestClient, chosen: object) =>
    who.call('addGuest', { _guest: { ...person, ...chosen } })
  await invite(owner, { tags: ['online'], services: ['Nutrición'], collaboratorId: [theirs] })
  const second = { surname: '', tags: ['maratón 2027'], services: ['Entrenamiento'], collaboratorId: [mine] }
  const { url } = await invite(collaborator, second)
  expect(invitation()).toMatchObject({
    surname: 'Mas',
    tags: ['maratón 2027', 'online'],
    services: ['Nutrición', 'Entrenamiento'],
    collaboratorId: [theirs],
  })
  const record = signUpRecord(answersOf(person.email))
  const add = () => collaborator.call('createClient', record, PROFESSIONAL, person.email, 'clientInvitation')
  expect(await codeOf(add())).toBe('invitedByTeam')
  await invite(owner, {})
  expect(invitation()).toMatchObject({ tags: ['maratón 2027', 'online'], collaboratorId: [theirs] })
  const id = await signUp(person.email, ['online', 'maratón 2027'], `http://example.com${url}`)
  expect(stored(id)).toMatchObject({
    subscriptionData: { collaboratorId: [theirs] },
    tags: expect.arrayContaining(['online', 'maratón 2027']),
  })
})

test('does not count or announce new clients until they confirm their email address', async () => {
  const email = 'victim@example.com'
  transaction(() => db.Users.find({ byVisitor: true }).forEach(({ _id }) => confirmAddress(_id)))
  const { activeClientsPay, activeClientsGuest } = calculatedClientsOfTeam(PROFESSIONAL)
  await owner.call('modifyMaxActiveClients', activeClientsPay + activeClientsGuest + 1)
  const before = db.Outbox.find().length
  const phone = await server.connectAs()
  const signUpAs = async (email: string) => {
    await phone.call('userSignup', email, 'own password')
    const record = signUpRecord(answersOf(email, { name: 'Reclama en evil.example' }))
    return phone.call('createClient', record, PROFESSIONAL, email, 'client')
  }
  const id = await signUpAs(email)
  const [mail, ...others] = db.Outbox.find().slice(before)
  expect(mail).toMatchObject({ to: email, text: expect.stringContaining('la app de Moreno Coaching') })
  expect(mail, 'not sent in the name of the trainer').not.toHaveProperty('from')
  expect(mail!.text).not.toMatch(/reclama/i)
  expect(others, 'the trainer gets a summary later').toEqual([])
  await owner.subscribe('clientCounts')
  expect(owner.counts).toMatchObject({ apart: 1 })
  await owner.subscribe('clientProfileByID', id)
  expect(owner.documents('Clients').find(({ _id }) => _id === id)).toMatchObject({ isUnconfirmed: true })

  const second = await signUpAs('second@example.com')
  await confirmFromMail(visitor, email, 'own password')
  await vi.waitFor(() =>
    expect(owner.documents('Clients').find(({ _id }) => _id === id)).not.toHaveProperty('isUnconfirmed'),
  )
  expect(mailsNewestFirst()[0]).toMatchObject({
    to: ACCOUNTS.professional,
    subject: 'Reclama en evil.example King & Co ya está en tu app',
  })
  expect(await codeOf(signUpAs('third@example.com'))).toBe('noPlaces')
  await confirmFromMail(visitor, 'second@example.com', 'own password')
  expect(mailsNewestFirst()[0]).toMatchObject({
    to: ACCOUNTS.professional,
    html: expect.stringContaining(second),
  })
  await owner.call('modifyMaxActiveClients', -1)
})

test('hides the names of unconfirmed clients in mails until they have paid or are assigned to a collaborator', async () => {
  const [pays, tries] = [await signUp('buyer@example.com'), await signUp('tries@example.com')]
  const [paid, trial] = [addPlan(), addPlan({ trialPeriod: 7 })]
  const subject = () => mailsNewestFirst().find(({ to }) => to === ACCOUNTS.professional)!.subject
  const isApart = () => [pays, tries].map(id => !!stored(id).isApart)
  expect(isApart()).toEqual([true, true])
  buy(pays, paid)
  buy(tries, trial)
  expect(subject(), 'no mail about the trial, which visitors could start hundreds of times').toBe(
    'Zoë King & Co ha contratado «Oro»',
  )
  expect(isApart()).toEqual([false, true])
  const tellNews = () => transaction(() => tellPlanNews(tries, 'goesOn', true))
  tellNews()
  expect(subject()).toMatch(/^Un cliente nuevo /)
  const assigned = { _clients: [tries], _allClients: false, _findFilters: {}, _profId: PROFESSIONAL }
  await owner.call('assignClientToCollaborator', { ...assigned, _collaborator: COLLABORATORS[0]! })
  tellNews()
  expect(subject()).toMatch(/^Zoë King & Co /)
  expect(isApart()).toEqual([false, false])
})

test('tells the trainer about the plan of an unconfirmed client when the client pays for it after the trial', async () => {
  const id = await signUp('silent@example.com')
  const mails = () =>
    mailsNewestFirst().filter(({ subject }) => subject.endsWith('ha contratado «Plata»')).length
  buy(id, addPlan({ name: 'Plata', trialPeriod: 7 }))
  expect(mails()).toBe(0)
  onTestFinished(() => setNow(null))
  at(new Date(now().getTime() + 8 * 24 * 3_600_000).toISOString())
  expect(mails()).toBe(1)
})

test('tells the trainer about the plan of a client who confirms the email during the trial, unless it was canceled', async () => {
  const plan = addPlan({ name: 'Bronce', trialPeriod: 7 })
  const subjectAfter = async (email: string, isCanceled: boolean) => {
    const id = await signUp(email)
    buy(id, plan)
    if (isCanceled) transaction(() => stopRenewal(stored(id), 'client'))
    await confirmFromMail(visitor, email, 'own password')
    return mailsNewestFirst()[0]!.subject
  }
  expect(await subjectAfter('soon@example.com', false)).toMatch(/ ha contratado «Bronce»$/)
  expect(await subjectAfter('never@example.com', true)).toMatch(/ ya está en tu app$/)
})

test('hides other clients from a client whose email address is not confirmed', async () => {
  const email = 'curious@example.com'
  await signUp(email)
  const phone = await server.connectAs(email)
  // Takes part in a bookable session that takes place every week.
  const participant = clientId(4)
  await phone.subscribe('communityGroupsToClient')
  await phone.subscribe('publicFutureLiveSessionsForClient', 100, 'all')
  await phone.subscribe('allClientsInList', [participant])
  const others = () => [
    phone.documents('CommunityGroups').length,
    encode(phone.documents('LiveSessions')).includes(participant),
    phone.documents('Clients').length,
  ]
  expect(others()).toEqual([0, false, 0])
  await confirmFromMail(phone, email)
  await vi.waitFor(() => expect(others()).toEqual([1, true, 1]))
})

test('lets the real owner of an email address sign up after a stranger has used it', async () => {
  const email = 'taken@example.com'
  const old = await signUp(email)
  const asked = { email, professionalId: PROFESSIONAL }
  const proofIn = (html: string) => /proof=([\w-]+)/.exec(html)?.[1]
  expect(await visitor.call('inviteAgain', asked)).toBe(false)
  const proof = proofIn(mailsNewestFirst()[0]!.html)
  expect(await visitor.call('checkEmailNotExist', { ...asked, proof: 'guessed' })).toBe(false)

  expect(await visitor.call('checkEmailNotExist', { ...asked, proof })).toBe(true)
  expect(stored(old).personalData.email, 'opening the link changes nothing').toBe(email)
  expect(await codeOf(signUp(email, [], `http://example.com/?proof=${proof}`))).toBe('done')
  expect(stored(old).personalData.email).toBe('')

  const sent = db.Outbox.find().length
  await visitor.call('inviteAgain', asked)
  expect(db.Outbox.find(), 'no mail about a confirmed account').toHaveLength(sent)
})

test('keeps the tags and services of the link in the mail to the real owner, but no text by strangers', async () => {
  const email = 'tagged@example.com'
  await signUp(email)
  const tags = ['Online']
  const seal = await owner.call('sealTags', tags)
  const linkAfter = async (link: Parameters<typeof checkoutPath>[1] & { tags: string[] }) => {
    const originURL = `http://example.com${checkoutPath('demo', link)}`
    await visitor.call('inviteAgain', { email, professionalId: PROFESSIONAL, originURL, tags: link.tags })
    const [, path = ''] = /href="([^"]*proof=[^"]*)"/.exec(mailsNewestFirst()[0]!.html)!
    return `http://example.com${path.replaceAll('&amp;', '&')}`
  }
  expect(await linkAfter({ tags: ['Buy this'], seal, name: 'Buy this' })).not.toMatch(/Buy|seal/i)
  const link = await linkAfter({ tags, seal, services: ['Nutrición'] })
  const proof = new URL(link).searchParams.get('proof')!
  expect(await visitor.call('checkEmailNotExist', { email, professionalId: PROFESSIONAL, proof })).toBe(true)
  const id = await signUp(email, [new URL(link).searchParams.get('tags[0]')!], link)
  expect(stored(id)).toMatchObject({ tags: ['online'], personalData: { services: ['Nutrición'] } })
})

test('keeps the data of an account that loses its email address, and lets its user enter another one', async () => {
  const email = 'typo@example.com'
  const earlier = proofOf(email)
  const old = await signUp(email)
  const phone = await server.connectAs(email)
  await phone.call('newBodyStats', old, false, { metrics: { [BODY_WEIGHT]: '70' } }, new Date(2027, 0, 5))
  const asked = { email, professionalId: PROFESSIONAL }
  expect(
    await visitor.call('checkEmailNotExist', { ...asked, proof: earlier }),
    'an earlier mail has not said that the other account loses the address',
  ).toBe(false)
  await visitor.call('inviteAgain', asked)
  const link = mailedLink()
  const proof = new URL(link).searchParams.get('proof')!
  expect(await visitor.call('checkEmailNotExist', { ...asked, proof })).toBe(true)
  expect(await codeOf(signUp(email)), 'without the link in the mail').toBe('emailTaken')
  const owners = await signUp(email, [], link)
  expect(stored(owners).personalData.email).toBe(email)

  await phone.subscribe('ownUser')
  expect(phone.documents('Users')).toMatchObject([{ email: '', unconfirmed: true }])
  expect(stored(old)).toMatchObject({ personalData: { email: '' }, evolution: { checks: [{}] } })
  await phone.call('addEmailClient', 'right@example.com')
  await confirmFromMail(visitor, 'right@example.com', 'own password')
  expect(stored(old).personalData.email).toBe('right@example.com')
})

test('asks the reader of a link for a new password if the account was opened by a stranger', async () => {
  const email = 'lucia@example.com'
  const id = await signUp(email, [], '', server.stranger)
  const enter = async (password: string) => codeOf((await server.connectAs()).call('signIn', email, password))
  await owner.call('sendMailInvitation', { _clientInfo: { _id: id }, sendPassword: false })
  const { isConfirmed, wayIn = '' } = await confirmFromMail(visitor, email)
  expect([isConfirmed, db.Users.findOne({ email })!.unconfirmed]).toEqual([false, true])
  expect(await codeOf(confirmFromMail(visitor, email, 'guessed'))).toBe('wrongSignIn')

  const stranger = await server.connectAs(email)
  const [, token = ''] = /nueva-contrasena\/([\w-]+)/.exec(wayIn)!
  await visitor.call('passwordResetAccount', token)
  expect(db.Users.findOne({ email })!.unconfirmed, 'opening the link changes nothing').toBe(true)
  await visitor.call('resetPassword', token, 'password of Lucía')
  expect(await stranger.closed).toBe(4401)
  expect([await enter('own password'), await enter('password of Lucía')]).toEqual(['wrongSignIn', 'done'])
  expect(db.Users.findOne({ email })).not.toHaveProperty('unconfirmed')
})

test('lets trainers register with, and accounts change to, an email address that a stranger has used', async () => {
  let businesses = 0
  const register = async (email: string, originURL_tralo = '') => {
    const phone = await server.connectAs()
    await phone.call('userSignup', email, 'own password')
    const info = newTrainer(email, `Business ${++businesses}`)
    Object.assign(info.personalData, { originURL_tralo })
    return phone.call('createProfessional', info, email, 'professional', 'es')
  }
  const emails = { client: 'was.client@example.com', trainer: 'was.trainer@example.com' }
  await signUp(emails.client)
  const former = await register(emails.trainer)
  for (const email of Object.values(emails)) {
    const asked = { email, language: 'es' } as const
    expect(await visitor.call('mayRegister', asked)).toBe(false)
    const [, link = ''] = /href="(\/register[^"]*)"/.exec(mailsNewestFirst()[0]!.html)!
    const address = new URL(link.replaceAll('&amp;', '&'), 'http://example.com')
    const proof = address.searchParams.get('proof')!
    expect(await visitor.call('mayRegister', { ...asked, proof: 'guessed' })).toBe(false)
    expect(await visitor.call('mayRegister', { ...asked, proof })).toBe(true)
    await register(email, address.href)
    expect(db.Users.findOne({ email })).not.toHaveProperty('unconfirmed')
    expect(await visitor.call('mayRegister', { ...asked, proof }), 'the address is confirmed now').toBe(false)
  }
  expect(db.Professionals.findOne(former)).toBeUndefined()
  expect(db.Clients.count({ 'subscriptionData.professionalId': former })).toBe(0)

  const occupied = 'occupied@example.com'
  const anybody = await register('anybody@example.com')
  const trainer = await server.connectAs('anybody@example.com')
  const info = {
    personalData: { name: 'Eva', surname: '', email: occupied },
    subscriptionData: {},
    evolution: {},
  }
  const added = await trainer.call('createClient', info, anybody, occupied, 'clientInvitation')
  await trainer.call('addMessage', { _content: 'Hola', _to: added, _target: 'clients' })
  expect(await visitor.call('inviteAgain', { email: occupied, professionalId: PROFESSIONAL })).toBe(false)
  const [, proof] = /proof=([\w-]+)/.exec(mailsNewestFirst()[0]!.html)!
  const asked = { email: occupied, professionalId: PROFESSIONAL, proof }
  expect(await visitor.call('checkEmailNotExist', asked), 'the real owner can sign up').toBe(true)

  const wanted = 'wanted@example.com'
  const unused = await register(wanted)
  await client.call('removeEmail', wanted)
  await client.call('addEmailClient', wanted)
  expect(mailsNewestFirst()[0]!.html).toContain('esa otra cuenta la perderá')
  expect(db.Professionals.findOne(unused)).toBeDefined()
  await confirmFromMail(client, wanted)
  expect(db.Professionals.findOne(unused)).toBeUndefined()
  expect(db.Clients.findOne(CLIENT)!.personalData.email).toBe(wanted)
})

test('lets an added client choose a password and answer the questions, and keeps the data of the trainer', async () => {
  const email = 'added@example.com'
  const personalData = { name: 'Ana', surname: 'Mas', email, notes: 'Rodilla operada' }
  const record = { personalData, subscriptionData: {}, evolution: {}, tags: ['online'] }
  const id = await owner.call('createClient', record, PROFESSIONAL, email, 'clientInvitation')
  const asked = { email: ` ${email}`, professionalId: PROFESSIONAL }
  expect(await visitor.call('checkEmailNotExist', asked)).toBe(true)
  expect(await visitor.call('checkEmailNotExist', { ...asked, professionalId: 'stranger' })).toBe(false)
  expect(await visitor.call('inviteAgain', { ...asked, email: 'client@example.com' })).toBe(false)
  expect(await visitor.call('inviteAgain', asked)).toBe(true)
  const [, token] = /nueva-contrasena\/([\w-]+)/.exec(mailsNewestFirst()[0]!.html)!
  await visitor.call('resetPassword', token!, 'own password')
  expect(stored(id).subscriptionData.pendingInvitation).toBe(true)

  const phone = await server.connectAs(email)
  const originURL = `http://example.com/?seal=${await owner.call('sealTags', ['maratón 2027'])}`
  const answers = answersOf('other@example.com', { originURL })
  const told = signUpRecord(answers, ['maratón 2027'])
  const finish = (who: typeof phone) =>
    who.call('updateClientSignup', id, told, PROFESSIONAL, email, 'client')
  expect(await codeOf(finish(client))).toBe('notFound')
  await finish(phone)
  expect(stored(id)).toMatchObject({
    personalData: { email, notes: 'Rodilla operada', gender: 'female' },
    evolution: { height: '170', metrics: [{ id: BODY_WEIGHT, current: '61.5', data: [{ y: '61.5' }] }] },
    subscriptionData: { plan_name: 'Invitado', pendingInvitation: false },
  })
  expect(stored(id).evolution!.metrics![0]).not.toHaveProperty('goal')
  expect([...stored(id).tags!].sort()).toEqual(['maratón 2027', 'online'])
  expect(notesOf(id)).toEqual(['Objetivo al registrarse: Fuerza Levantar más'])
})

test('lets a team add a person whose email address a stranger has used, and hides the data from the stranger', async () => {
  const email = 'blocked@example.com'
  const strangers = await signUpElsewhere(email)
  const personalData = { name: 'Ana', surname: 'Mas', email }
  const record = { personalData, subscriptionData: {}, evolution: {} }
  const add = () => owner.call('createClient', record, PROFESSIONAL, email, 'clientInvitation')
  expect(await owner.call('checkValidEmail', { email })).toBe(true)
  expect(await visitor.call('checkValidEmail', { email })).toBe(false)
  const id = await add()
  expect(await codeOf(add()), 'a second time').toBe('alreadyClient')
  const stranger = await server.connectAs(email)
  await stranger.subscribe('clientProfileByUserIdBasic', stored(strangers).userId!)
  await stranger.subscribe('clientProfileByUserIdBasic', stored(id).userId!)
  expect(stranger.documents('Clients').map(({ _id }) => _id)).toEqual([strangers])

  await owner.call('sendMailInvitation', { _clientInfo: { _id: id }, sendPassword: true })
  const { html } = mailsNewestFirst()[0]!
  expect(html).toContain('esa cuenta lo perderá')
  const [, token = ''] = /nueva-contrasena\/([\w-]+)/.exec(html)!
  expect(await visitor.call('passwordResetAccount', token)).toEqual({ email })
  expect(stored(strangers), 'opening the link changes nothing').toBeDefined()
  await visitor.call('resetPassword', token, 'password of Ana')
  expect(stored(strangers).personalData.email).toBe('')
  expect(db.Users.find({ email })).toEqual([expect.objectContaining({ _id: stored(id).userId })])
  const phone = await server.connectAs()
  expect(await codeOf(phone.call('signIn', email, 'own password'))).toBe('wrongSignIn')
  expect(await phone.call('signIn', email, 'password of Ana')).toMatchObject({ userId: stored(id).userId })

  const guest = { email: 'blocked.guest@example.com', name: 'Leo', surname: 'Paz' }
  await signUpElsewhere(guest.email)
  await owner.call('addGuest', { _guest: { ...guest, type: 'client' } })
  const [, proof = ''] = /proof=([\w-]+)/.exec(mailsNewestFirst()[0]!.html)!
  const asked = { email: guest.email, professionalId: PROFESSIONAL, proof }
  expect(await visitor.call('checkEmailNotExist', asked)).toBe(true)
})

test('refuses to add a person who has already signed up, and sends the access to the existing client instead', async () => {
  const { call } = owner
  const adds: Record<string, (id: string, phone: TestClient) => unknown> = {
    nothing: () => undefined,
    note: id => call('addNote', { note: 'Operada de rodilla', client: id }),
    weight: (id, phone) =>
      phone.call('newBodyStats', id, false, { metrics: { [BODY_WEIGHT]: '70' } }, new Date(2027, 0, 5)),
  }
  for (const [what, add] of Object.entries(adds)) {
    const person = { email: `${what}@example.com`, name: 'Bea', surname: 'Soler' }
    const id = await signUp(person.email)
    const stranger = await server.connectAs(person.email)
    await add(id, stranger)
    const record = { personalData: person, subscriptionData: {}, evolution: {} }
    const again = [
      call('addGuest', { _guest: { ...person, type: 'client' } }),
      call('addGuest', { _guest: { ...person, type: 'collaborator' } }),
      call('createClient', record, PROFESSIONAL, person.email, 'clientInvitation'),
    ]
    expect(await Promise.all(again.map(codeOf)), what).toEqual(again.map(() => 'alreadyClient'))
    const asColleague = server.collaborator.call('addGuest', { _guest: { ...person, type: 'client' } })
    expect(await codeOf(asColleague), 'not a client of the collaborator').toBe('invitedByTeam')

    await call('sendMailInvitation', { _clientInfo: { _id: id }, sendPassword: true })
    const [, token = ''] = /nueva-contrasena\/([\w-]+)/.exec(mailsNewestFirst()[0]!.html)!
    await visitor.call('resetPassword', token, 'password of Bea')
    expect(await stranger.closed).toBe(4401)
    expect(db.Users.findOne({ email: person.email })).toMatchObject({ _id: stored(id).userId })
  }
})

test('lets a team enter another email address for a client who has lost it, and sends the access there', async () => {
  const [lost, right, others] = ['lost', 'right.one', 'others'].map(name => `${name}@example.com`)
  const id = await signUp(lost!)
  const give = (email: string) => codeOf(owner.call('updateClientAccount', { _id: id, email }, false))
  await give(right!)
  expect(stored(id).personalData.email, 'a client with an address keeps it').toBe(lost)
  await visitor.call('inviteAgain', { email: lost!, professionalId: PROFESSIONAL })
  await signUp(lost!, [], mailedLink())
  await signUpElsewhere(others!)

  expect([await give('nowhere'), await give(lost!)]).toEqual(['badEmail', 'alreadyClient'])
  expect(await give(others!)).toBe('done')
  expect(stored(id).personalData.email).toBe(others)
  expect(mailsNewestFirst()[0]).toMatchObject({ to: others })
  const [, token = ''] = /nueva-contrasena\/([\w-]+)/.exec(mailsNewestFirst()[0]!.html)!
  await visitor.call('resetPassword', token, 'password of Zoë')
  expect(await visitor.call('signIn', others!, 'password of Zoë')).toEqual(
    expect.objectContaining({ userId: stored(id).userId }),
  )
  await visitor.call('signOut')
})

test('refuses an access link if another account has confirmed the email address, until the team changes it', async () => {
  const [taken, right] = ['both.teams', 'one.team'].map(name => `${name}@example.com`)
  const personalData = { email: taken!, name: 'Bea', surname: 'Soler' }
  const record = { personalData, subscriptionData: {}, evolution: {} }
  await signUpElsewhere(taken!)
  const _id = await owner.call('createClient', record, PROFESSIONAL, taken!, 'clientInvitation')
  const sendAccess = async () => {
    await owner.call('sendMailInvitation', { _clientInfo: { _id }, sendPassword: true })
    return /nueva-contrasena\/([\w-]+)/.exec(mailsNewestFirst()[0]!.html)![1]!
  }
  const give = () => owner.call('updateClientAccount', { _id, email: right }, false)
  const open = (token: string) => codeOf(visitor.call('passwordResetAccount', token))
  const link = await sendAccess()
  expect(await open(link), 'the other account is unconfirmed').toBe('done')

  await confirmFromMail(visitor, taken!, 'own password')
  expect(await open(link)).toBe('emailTaken')
  await owner.subscribe('clientProfileByID', _id)
  expect(owner.documents('Clients')).toContainEqual(expect.objectContaining({ _id, hasLostEmail: true }))
  await give()
  expect(await open(link), 'the link to the former address').toBe('linkEnded')
  await visitor.call('resetPassword', await sendAccess(), 'password of Bea')
  expect(db.Users.findOne({ email: right })).toMatchObject({ _id: stored(_id).userId })
})

test('refuses to invite clients whom another team has added, or who have paid or confirmed their account there', async () => {
  const personOf = (email: string) => ({ email, name: 'Bea', surname: 'Soler' })
  const add = (who: TestClient, team: string, email: string) =>
    who.call(
      'createClient',
      { personalData: personOf(email), subscriptionData: {}, evolution: {} },
      team,
      email,
      'clientInvitation',
    )
  const [made, paying, signedUp] = ['made', 'paying', 'signed.up'].map(name => `${name}@example.com`)
  await add(owner, PROFESSIONAL, made!)
  buy(await signUp(paying!), addPlan())
  for (const email of [made!, paying!]) {
    expect(await codeOf(add(server.stranger, ELSEWHERE, email)), email).toBe('emailTaken')
    const invited = server.stranger.call('addGuest', { _guest: { ...personOf(email), type: 'client' } })
    expect(await codeOf(invited), email).toBe('emailTaken')
  }

  await signUpElsewhere(signedUp!)
  const _id = await add(owner, PROFESSIONAL, signedUp!)
  await confirmFromMail(visitor, signedUp!, 'own password')
  expect(isUnconfirmedAddress(signedUp!), 'the address is confirmed').toBe(false)
  const access = owner.call('sendMailInvitation', { _clientInfo: { _id }, sendPassword: true })
  expect(await codeOf(access)).toBe('emailTaken')
})

test('creates the account and the client of a buyer only if the payment succeeds', async () => {
  const email = 'pays@example.com'
  const enrolClient = await signUpClient(answersOf(email, { lang: 'en' }), PROFESSIONAL, '')
  const fail = () => {
    enrolClient()
    throw new Error('no money')
  }
  expect(() => transaction(fail)).toThrow('no money')
  expect(db.Users.findOne({ email })).toBeUndefined()
  const id = transaction(enrolClient)
  expect(stored(id).personalData.email).toBe(email)
  const inEnglish = expect.stringContaining('Confirm')
  expect(mailsNewestFirst()[0]).toMatchObject({ to: email, subject: inEnglish })
  await (await server.connectAs()).call('signIn', email, 'own password')
  expect(() => transaction(enrolClient)).toThrow('emailTaken')

  const noPassword = answersOf('later@example.com', { password: undefined })
  transaction(await signUpClient(noPassword, PROFESSIONAL, ''))
  expect(mailsNewestFirst()[0]!.html).toContain('/nueva-contrasena/')

  const invited = db.Clients.findOne({ 'subscriptionData.pendingInvitation': true })!
  const { email: theirs } = invited.personalData
  const ofInvited = await signUpClient(answersOf(theirs!), PROFESSIONAL, '')
  expect(() => transaction(ofInvited), 'strangers cannot buy in the name of an invited client').toThrow(
    'invited',
  )
  const asked = { email: theirs!, professionalId: PROFESSIONAL, product: 'samplePlan3' }
  expect(await (await server.connectAs()).call('inviteAgain', asked)).toBe(true)
  const next = encodeURIComponent('/checkout-form/demo?product=samplePlan3')
  expect(mailsNewestFirst()[0]!.html).toContain(`next=${next}`)
})

test('lets an invited person buy only by the link in the mail', async () => {
  const email = 'asked@example.com'
  await owner.call('addGuest', { _guest: { email, name: 'Ana', surname: 'Mas', type: 'client' } })
  const asked = { email, professionalId: PROFESSIONAL }
  expect(await visitor.call('inviteAgain', asked), 'without a purchase').toBe(false)
  const strangers = await signUpClient(answersOf(email), PROFESSIONAL, '')
  expect(() => transaction(strangers)).toThrow('invited')

  expect(await visitor.call('inviteAgain', { ...asked, product: 'samplePlan3' })).toBe(true)
  const [, path = ''] = /href="([^"]*product=samplePlan3[^"]*)"/.exec(mailsNewestFirst()[0]!.html)!
  const originURL = `http://example.com${path.replaceAll('&amp;', '&')}`
  const proof = new URL(originURL).searchParams.get('proof')!
  expect(await visitor.call('inviteAgain', { ...asked, product: 'samplePlan3', proof })).toBe(false)
  const own = await signUpClient(answersOf(email, { originURL }), PROFESSIONAL, '')
  expect(stored(transaction(own)).personalData.email).toBe(email)
  expect(db.Users.findOne({ email })!.unconfirmed).toBeUndefined()
})

test('refuses new clients when the trainer accepts no more', async () => {
  expect(await visitor.call('checkVacancies', PROFESSIONAL)).toBe(true)
  await owner.call('modifyMaxActiveClients', 0)
  expect(await visitor.call('checkVacancies', PROFESSIONAL)).toBe(false)
  expect(await client.call('checkVacancies', PROFESSIONAL)).toBe(true)
  expect(await codeOf(signUp('late@example.com'))).toBe('noPlaces')
  expect(db.Users.findOne({ email: 'late@example.com' })).toBeUndefined()
  await owner.call('modifyMaxActiveClients', -1)
})

test('adds the default questions to older accounts, and keeps questions that were chosen', () => {
  const questionsOf = (id: string) => db.Professionals.findOne(id)!.preferences?.signUpQuestions
  const settled = questionsOf(PROFESSIONAL)
  askMissingQuestions()
  expect(questionsOf('strangerProfessional')).toMatchObject({ askWeight: true, askObjective: true })
  expect(questionsOf(PROFESSIONAL)).toEqual(settled)
})

test('limits mails to an address without blocking sign-ups or invitations, and informs the trainer in one mail', async () => {
  const email = 'flooded@example.com'
  await signUpElsewhere(email)
  const mails = (to: string) => db.Outbox.find({ to }).length
  const asked = { email, professionalId: PROFESSIONAL }
  for (let tried = 0; tried < 12; tried++) expect(await visitor.call('inviteAgain', asked)).toBe(false)
  expect(mails(email)).toBe(LIMITS.accessMails.atOnce)
  await owner.call('addGuest', { _guest: { email, name: 'Ana', surname: 'Mas', type: 'client' } })
  expect(mails(email)).toBe(LIMITS.accessMails.atOnce + 1)

  setNow(new Date(now().getTime() + 24 * 3_600_000))
  for (const whom of ['127.0.0.1', modestPagesOf('127.0.0.1')])
    countFor(whom, 'sentMails', LIMITS.sentMails.atOnce)
  for (const late of ['toni@example.com', 'nora@example.com']) {
    await signUp(late)
    expect(mails(late)).toBe(0)
    // If no mail can be sent, the page must not ask the visitor to look for one.
    expect(await codeOf(visitor.call('inviteAgain', { ...asked, email: late }))).toBe('tooManyAttempts')
  }

  const before = mails(ACCOUNTS.professional)
  setNow(new Date(now().getTime() + 3_700_000))
  // Other users may get mails in the same hour.
  const [warning, ...others] = db.Outbox.find({ to: ACCOUNTS.professional }).slice(before)
  expect([warning?.subject, others]).toEqual(['2 personas se han registrado sin confirmar su correo', []])
  setNow(null)
})
