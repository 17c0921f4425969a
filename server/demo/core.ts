/** Defines the ids and accounts of the sample data, which tests use as well. Writes the trainer and the team. */
import { createAccount } from '../areas/accounts/accounts'
import { confirmAddress } from '../areas/accounts/emailConfirmation'
import type { PasswordHash } from '../areas/accounts/passwords'
import { daysFromNow } from '../time/clock'
import { db } from '../store/store'
import { dayIn } from '../time/timeZones'

export { daysFromNow }

export const PROFESSIONAL = 'sampleProfessional'
export const COLLABORATORS = ['sampleCollaborator1', 'sampleCollaborator2']
export const clientId = (index: number) => `sampleClient${String(index + 1).padStart(2, '0')}`
/** The client who can sign in. */
export const CLIENT = clientId(0)

/** The account that gets the card payments of the clients. */
export const CARD_ACCOUNT = 'acct_moreno'

export const ACCOUNTS = {
  professional: 'professional@example.com',
  collaborator: 'collaborator@example.com',
  client: 'client@example.com',
  onboardingA: 'onboarding.a@example.com',
  onboardingB: 'onboarding.b@example.com',
  /** Another business, with several tax rates. */
  studio: 'studio@example.com',
}

const LOCAL_ZONE = new Intl.DateTimeFormat().resolvedOptions().timeZone
/** Returns the fields `day` and `date` for an item that is planned `days` days from now. */
export const plannedIn = (days: number) => {
  const date = daysFromNow(days)
  return { day: dayIn(LOCAL_ZONE, date), date }
}

export function writeCore(hash: PasswordHash) {
  db.Professionals.insert({
    _id: PROFESSIONAL,
    userId: confirmAddress(createAccount(ACCOUNTS.professional, hash, 'professional', { language: 'es' })),
    createdAt: daysFromNow(-700),
    personalData: {
      name: 'Laura',
      surname: 'Moreno Gil',
      email: ACCOUNTS.professional,
      phone: '+34 612 345 678',
      business: 'Moreno Coaching',
      subdomain: 'demo',
      referralCode: 'LAURA24',
      colorBackground: '#0f766e',
      colorText: '#ffffff',
      headerDegraded: false,
    },
    paymentsData: {
      stripe_user_id: CARD_ACCOUNT,
      stripeTax: [{ name: 'IVA 21%', percentage: 21, stripe_taxRate: 'txr_21' }],
    },
    bookingPreferences: {
      limitTimeToSchedule: true,
      minutesLimitSchedule: 60,
      limitTimeToCancel: true,
      minutesLimitCancel: 120,
      seeLimitForBook: true,
      seeSessionAttendees: 'all',
    },
    preferences: {
      settings: { language: 'es' },
      payments: { currency: 'eur' },
      chat: { calEventFeedBackMsg: true },
      print: { workout: true, nutriPlan: true },
      signUpQuestions: {
        objective1: 'Perder peso',
        desc1: 'Sin pasar hambre',
        objective2: 'Correr mi primer 10K',
        desc2: 'Paso a paso, sin lesiones',
        objective3: 'Ganar fuerza',
        desc3: '',
        askWeight: true,
        askHeight: true,
        askObjective: true,
        askMetricsDefault: true,
      },
      colab: {
        user_info: true,
        editUserInfo: true,
        addForms: true,
        addNewClientsCol: true,
        accessSessions: true,
        calendarCols: true,
        validateContent: true,
      },
    },
  })
  const members = [
    { name: 'Diego', surname: 'Navarro', email: ACCOUNTS.collaborator, phone: '+34 622 111 222' },
    { name: 'Hannah', surname: 'Brooks', email: 'hannah.brooks@example.com', phone: '+44 7700 900123' },
  ]
  members.forEach((personalData, index) =>
    db.Professionals.insert({
      _id: COLLABORATORS[index],
      userId: confirmAddress(
        createAccount(personalData.email, hash, 'collaborator', { language: index ? 'en' : 'es' }),
      ),
      createdAt: daysFromNow(-400 + 100 * index),
      personalData,
      subscriptionData: { teamProfessional: PROFESSIONAL },
    }),
  )
}
