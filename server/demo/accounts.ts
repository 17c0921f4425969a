import { sendInvitation } from '../areas/accounts/accountMails'
import { createAccount } from '../areas/accounts/accounts'
import { confirmAddress, mailConfirmation } from '../areas/accounts/emailConfirmation'
import type { PasswordHash } from '../areas/accounts/passwords'
import { proofOf } from '../areas/accounts/proofs'
import { now } from '../time/clock'
import { db } from '../store/store'
import { ACCOUNTS, PROFESSIONAL } from './core'

const accountOf = (email: string, hash: PasswordHash) =>
  createAccount(email, hash, 'professional', { language: 'es' as const })
const common = (userId: string) => ({
  userId,
  createdAt: now(),
  preferences: { settings: { language: 'es' as const }, payments: { currency: 'eur' } },
})
const colors = { colorBackground: '#000000', colorText: '#ffffff' }

/**
 * Writes an invitation to the sample team, and two trainers who have not finished the sign-up, one for each
 * `registerType`. The trainer with type B has not confirmed the email address yet.
 */
export function writeAccounts(hash: PasswordHash) {
  db.Professionals.insert({
    ...common(confirmAddress(accountOf(ACCOUNTS.onboardingA, hash))),
    personalData: {
      name: 'Noelia',
      surname: 'Campos',
      business: 'CAMPOS FIT',
      subdomain: 'camposfit',
      email: ACCOUNTS.onboardingA,
      referralCode: 'NOELIA7',
      ...colors,
      businessNumber: '10-25',
      businessType: 'training',
    },
    registerInfo: { registerType: 'A', registerStage: 2 },
  })
  const unconfirmed = accountOf(ACCOUNTS.onboardingB, hash)
  mailConfirmation(db.Users.findOne(unconfirmed)!)
  db.Professionals.insert({
    ...common(unconfirmed),
    personalData: {
      name: 'Íker',
      surname: 'Salas Ochoa',
      business: 'Salas Fit',
      subdomain: 'salasfit',
      email: ACCOUNTS.onboardingB,
      referralCode: 'IKER31',
      ...colors,
      phone: '612345678',
      dialCode: '+34',
      countryCode: 'es',
      birthdate: '1991-04-23',
    },
    registerInfo: { registerType: 'B', registerStage: 2 },
  })
  const invited = { email: 'teresa.roldan@example.com', name: 'TERESA', surname: 'ROLDÁN' }
  const guestId = db.Guests.insert({
    ...invited,
    type: 'collaborator',
    professionalId: PROFESSIONAL,
    createdAt: now(),
  })
  sendInvitation(db.Guests.findOne(guestId)!, db.Professionals.findOne(PROFESSIONAL)!, proofOf(invited.email))
}
