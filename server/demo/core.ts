import { CLIENT_STATUSES, type Client } from '@/both/contract/core'
import { createAccount } from '../accounts'
import { now } from '../clock'
import type { PasswordHash } from '../passwords'
import { db } from '../store'
import { people } from './people'

export const PROFESSIONAL = 'sampleProfessional'
export const COLLABORATORS = ['sampleCollaborator1', 'sampleCollaborator2']
export const clientId = (index: number) => `sampleClient${String(index + 1).padStart(2, '0')}`
/** The one who can sign in. */
export const CLIENT = clientId(0)

export const ACCOUNTS = {
  professional: 'professional@example.com',
  collaborator: 'collaborator@example.com',
  client: 'client@example.com',
  onboardingA: 'onboarding.a@example.com',
  onboardingB: 'onboarding.b@example.com',
}

const daysFromNow = (days: number) => {
  const day = now()
  day.setDate(day.getDate() + days)
  day.setHours(12, 0, 0, 0)
  return day
}

export function writeCore(hash: PasswordHash) {
  writeTeam(hash)
  people.forEach((person, index) => db.Clients.insert(sampleClient(person, index)))
  const userId = createAccount(ACCOUNTS.client, hash, 'client', { language: 'es' })
  db.Clients.change(CLIENT, client => {
    client.userId = userId
    client.personalData.email = ACCOUNTS.client
  })
}

function writeTeam(hash: PasswordHash) {
  db.Professionals.insert({
    _id: PROFESSIONAL,
    userId: createAccount(ACCOUNTS.professional, hash, 'professional', { language: 'es' }),
    createdAt: daysFromNow(-700),
    personalData: {
      ...{ name: 'Laura', surname: 'Moreno Gil', email: ACCOUNTS.professional, phone: '+34 612 345 678' },
      ...{ business: 'Moreno Coaching', subdomain: 'demo', referralCode: 'LAURA24' },
      ...{ colorBackground: '#0f766e', colorText: '#ffffff', headerDegraded: false },
    },
    preferences: {
      settings: { language: 'es' },
      payments: { currency: 'eur' },
      chat: { calEventFeedBackMsg: true },
      colab: { user_info: true, editUserInfo: true, addForms: true, addNewClientsCol: true },
    },
  })
  const members = [
    { name: 'Diego', surname: 'Navarro', email: ACCOUNTS.collaborator, phone: '+34 622 111 222' },
    { name: 'Hannah', surname: 'Brooks', email: 'hannah.brooks@example.com', phone: '+44 7700 900123' },
  ]
  members.forEach((personalData, index) =>
    db.Professionals.insert({
      _id: COLLABORATORS[index],
      userId: createAccount(personalData.email, hash, 'collaborator', { language: index ? 'en' : 'es' }),
      createdAt: daysFromNow(-400 + 100 * index),
      personalData,
      subscriptionData: { teamProfessional: PROFESSIONAL },
    }),
  )
}

const TAGS = ['Online', 'Presencial', 'Pérdida de peso', 'Fuerza', 'Maratón 2027', 'Embarazo y posparto']
const SERVICES = [['Entrenamiento'], ['Entrenamiento', 'Nutrición'], ['Nutrición'], ['No especificado']]
const MODES = ['remote', 'presential', 'hybrid']
const ASSIGNED = [[COLLABORATORS[0]!], [], [COLLABORATORS[1]!], COLLABORATORS, []]
/** Every status turns up, most clients are active. */
const statusOf = (index: number) => (index % 3 === 2 ? CLIENT_STATUSES[((index / 3) % 8) | 0]! : 'active')

function sampleClient(person: (typeof people)[number], index: number): Client {
  const status = statusOf(index)
  const pick = <T>(values: readonly T[]) => values[index % values.length]!
  return {
    _id: clientId(index),
    createdAt: daysFromNow(-8 * index - 1),
    tags: TAGS.filter((_, tag) => (index + tag * tag) % 5 === 0),
    personalData: {
      ...person,
      phone: `+34 6${String(10_000_000 + index * 1_234_567).slice(0, 8)}`,
      birthdate: new Date(1960 + ((index * 7) % 45), index % 12, 1 + (index % 28), 12),
      services: pick(SERVICES),
    },
    subscriptionData: {
      professionalId: PROFESSIONAL,
      collaboratorId: pick(ASSIGNED),
      status,
      mode: pick(MODES),
      ...(index % 15 === 14 && { archived: true, archivedAt: daysFromNow(-index) }),
      ...(status === 'canceled' && { canceled_at: daysFromNow(-3) }),
      ...(status === 'activeGuest' && { pendingInvitation: index % 2 === 0 }),
      current_period_end: daysFromNow((index % 30) - 2),
      compliance: { week: (index * 37) % 101, month: (index * 23) % 101 },
    },
  }
}
