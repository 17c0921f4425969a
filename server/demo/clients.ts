import type { Client } from '@/both/contract/clients'
import { createAccount } from '../areas/accounts/accounts'
import { confirmAddress } from '../areas/accounts/emailConfirmation'
import type { PasswordHash } from '../areas/accounts/passwords'
import { db } from '../store/store'
import { ACCOUNTS, CLIENT, clientId, COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'
import { people } from './people'

type Subscription = Partial<Client['subscriptionData']>

const TAGS = ['online', 'presencial', 'pérdida de peso', 'fuerza', 'maratón 2027', 'embarazo y posparto']
const SERVICES = [['Entrenamiento'], ['Entrenamiento', 'Nutrición'], ['Nutrición'], ['No especificado']]
const MODES = ['remote', 'presential', 'hybrid']
const ASSIGNED = [
  [COLLABORATORS[0]!],
  [PROFESSIONAL],
  [COLLABORATORS[1]!],
  [PROFESSIONAL, COLLABORATORS[0]!],
  [],
]
const PLANS = [
  'Entrenamiento online',
  'Fuerza en 12 semanas',
  'Nutrición',
  'Entrenamiento y nutrición',
  'Runners',
]

/**
 * Subscriptions in special states, such as trials and unpaid plans. Every third client gets one of these subscriptions.
 */
const SPECIAL: Subscription[] = [
  { status: 'trialing', planActive: true },
  { status: 'active', planActive: false },
  { status: 'activeGuest', plan_name: 'Invitado' },
  { status: 'activeGuest', plan_name: 'Añadido', pendingInvitation: true },
  {
    status: 'activeGuest',
    plan_name: 'Invitado',
    waitingForOfferedPlan: true,
    offeredPlans: [{ plan: 'samplePlan4' }],
  },
  { status: 'active', planActive: true, cancel_at_period_end: true, current_period_end: daysFromNow(12) },
  { status: 'active', planActive: true, cancel_at_period_end: true, current_period_end: daysFromNow(-4) },
  { status: 'canceled', canceled_at: daysFromNow(-20) },
  { status: 'canceled', cancel_at_period_end: true, current_period_end: daysFromNow(6) },
  { status: 'incomplete', planActive: false },
  { status: 'incomplete_expired', planActive: false },
  { status: 'issue', planActive: true },
  { status: 'past_due', planActive: true },
]

const personAt = (index: number) => {
  const person = people[index % people.length]!
  if (index < people.length) return person
  const { surname } = people[(index * 7 + Math.trunc(index / people.length)) % people.length]!
  return { ...person, surname, email: `client.${index + 1}@example.com` }
}

export function writeClients(hash: PasswordHash) {
  // `DEMO_CLIENTS` can set a higher number, for tests with thousands of clients.
  const count = Math.max(Number(process.env.DEMO_CLIENTS) || 0, people.length)
  for (let index = 0; index < count; index++) db.Clients.insert(sampleClient(index))
  const userId = confirmAddress(createAccount(ACCOUNTS.client, hash, 'client', { language: 'es' }))
  db.Clients.change(CLIENT, client => {
    client.userId = userId
    client.createdAt = daysFromNow(-430)
    client.personalData.email = ACCOUNTS.client
  })
}

const subscriptionOf = (index: number): Subscription => {
  const usual: Subscription = {
    plan_name: PLANS[index % PLANS.length],
    current_period_end: daysFromNow((index % 29) + 1),
    status: 'active',
    planActive: true,
  }
  return index % 3 === 2 ? { ...usual, ...SPECIAL[Math.trunc(index / 3) % SPECIAL.length] } : usual
}

function sampleClient(index: number): Client {
  const pick = <T>(values: readonly T[]) => values[index % values.length]!
  const subscription = subscriptionOf(index)
  return {
    _id: clientId(index),
    createdAt: daysFromNow(-8 * (index % 250) - 1),
    tags: TAGS.filter((_, tag) => [1, 2].includes((index * (tag + 3)) % 7)),
    personalData: {
      ...personAt(index),
      phone: `+34 6${String(10_000_000 + index * 1_234_567).slice(0, 8)}`,
      birthdate: new Date(Date.UTC(1960 + ((index * 7) % 45), index % 12, 1 + (index % 28))),
      services: pick(SERVICES),
    },
    subscriptionData: {
      professionalId: PROFESSIONAL,
      collaboratorId: pick(ASSIGNED),
      mode: pick(MODES),
      ...subscription,
      // Guests do not pay by card.
      ...(subscription.status !== 'activeGuest' && { stripeCustomer: `cus_${clientId(index)}` }),
      ...(index % 15 === 14 && { archived: true, archivedAt: daysFromNow(-(index % 90)) }),
      compliance: {
        week: (index * 37) % 101,
        month: (index * 23) % 101,
        ...(index % 11 !== 10 && { lastCalEventCompleted: daysFromNow(-((index * 13) % 60)) }),
      },
    },
  }
}
