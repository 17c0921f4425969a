import type { Professional } from '@/both/contract/core'
import { mergeEdit } from '@/both/edits'
import { fixCapitals } from '@/both/people'
import { isDay, type Day } from '@/core/helpers/days'

export const WORK_MODES = ['presential', 'hybrid', 'remote'] as const

/** The personal data that team members enter in their profile. */
export interface Account {
  name: string
  surname: string
  description: string
  /** With the country code. */
  phone: string
  birthdate?: Day
  mode?: (typeof WORK_MODES)[number]
}

const withCountry = (dialCode = '', phone = '') => (phone.startsWith('+') ? phone : dialCode + phone)

export const accountValues = ({ personalData = {} }: Professional): Account => ({
  name: fixCapitals(personalData.name),
  surname: fixCapitals(personalData.surname),
  description: personalData.description ?? '',
  phone: withCountry(personalData.dialCode, personalData.phone).replace(/\s/g, ''),
  birthdate: isDay(personalData.birthdate ?? '') ? (personalData.birthdate as Day) : undefined,
  mode: WORK_MODES.find(mode => mode === personalData.mode),
})

/**
 * Returns the values as they were when the user began to edit, in the format of the stored document. The server uses
 * them to detect conflicts with changes by other users.
 */
export const storedValuesOf = (start: Account, own: Professional) => {
  const { name, surname, description, mode, birthdate, phone, dialCode, countryCode } = own.personalData ?? {}
  const stored = { name, surname, description, mode, birthdate, phone, dialCode, countryCode }
  return mergeEdit(stored, accountValues(own), start, ({ mine }) => mine)
}

/** Converts form values for the server. Leaves out the phone number, because its parts are sent separately. */
export const accountRecord = ({ name, surname, phone: _, birthdate, ...others }: Partial<Account>) => ({
  ...others,
  name: name?.toUpperCase(),
  surname: surname?.toUpperCase(),
  birthdate: birthdate as string | undefined,
})
