import type { Professional } from '@/both/contract/core'
import { asSpoken } from '@/both/people'
import { isDay, type Day } from '@/core/helpers/days'

export const WORK_MODES = ['presential', 'hybrid', 'remote'] as const

/** What members of a team tell of themselves. */
export interface Account {
  name: string
  surname: string
  description: string
  /** With its country's code. */
  phone: string
  birthdate?: Day
  mode?: (typeof WORK_MODES)[number]
  /** What all this was read from. */
  stored: Stored
}
type Stored = Pick<
  NonNullable<Professional['personalData']>,
  'name' | 'surname' | 'description' | 'mode' | 'birthdate' | 'phone' | 'dialCode' | 'countryCode'
>

const withCountry = (dialCode = '', phone = '') => (phone.startsWith('+') ? phone : dialCode + phone)

const storedOf = ({ name, surname, description, mode, birthdate, ...others }: Stored): Stored => ({
  ...{ name, surname, description, mode, birthdate },
  ...{ phone: others.phone, dialCode: others.dialCode, countryCode: others.countryCode },
})

export const accountValues = ({ personalData = {} }: Professional): Account => ({
  stored: storedOf(personalData),
  name: asSpoken(personalData.name),
  surname: asSpoken(personalData.surname),
  description: personalData.description ?? '',
  phone: withCountry(personalData.dialCode, personalData.phone).replace(/\s/g, ''),
  birthdate: isDay(personalData.birthdate ?? '') ? (personalData.birthdate as Day) : undefined,
  mode: WORK_MODES.find(mode => mode === personalData.mode),
})

/** Some of these values as the server takes them; the phone goes in its parts. */
export const accountRecord = ({
  name,
  surname,
  phone: _,
  stored: __,
  birthdate,
  ...others
}: Partial<Account>) => ({
  ...others,
  name: name?.toUpperCase(),
  surname: surname?.toUpperCase(),
  birthdate: birthdate as string | undefined,
})
