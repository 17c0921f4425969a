import { LONGEST_NICKNAME } from '@/both/accountRules'
import type { Client } from '@/both/contract/clients'
import type { Language } from '@/both/contract/core'
import { fixCapitals } from '@/both/people'
import { translateStoredWord } from '@/core/helpers/lang'
import { storedDay, type Day } from '@/core/helpers/days'
import { user } from '@/core/whoAmI'

/** The values of the form in which clients edit their own profile. */
export interface OwnProfile {
  name: string
  surname: string
  nickName: string
  birthdate?: Day
  notes: string
  phone: string
  height: string
  language: Language
  /** The id of the profile picture. */
  photo?: string
}

export const profileValues = ({ personalData, evolution, settings, imgId }: Client): OwnProfile => ({
  name: fixCapitals(personalData.name),
  surname: fixCapitals(personalData.surname),
  nickName: personalData.nickName ?? '',
  birthdate: storedDay(personalData.birthdate),
  notes: translateStoredWord(personalData.notes),
  phone: personalData.phone ?? '',
  height: String(evolution?.height ?? ''),
  language: user.value?.profile?.language ?? settings?.language ?? 'es',
  photo: imgId,
})

/** The name that other clients see: the nickname or, if there is none, first name and initial. */
export const nickNameOf = ({
  name,
  surname,
  nickName,
}: Pick<OwnProfile, 'name' | 'surname' | 'nickName'>) => {
  const [initial] = surname.trim()
  const built = [name.trim(), initial && `${initial.toUpperCase()}.`].filter(Boolean).join(' ')
  return nickName.trim() ? nickName : built.slice(0, LONGEST_NICKNAME).trim()
}

/**
 * Converts changed form values for `updateClientAccount`. Missing values stay unchanged. An empty `birthdate` deletes
 * the date.
 */
export const convertProfileChanges = ({
  language: _language,
  photo: _photo,
  ...values
}: Partial<OwnProfile>) => {
  const { name, surname, birthdate = '' } = values
  return {
    ...values,
    name: name?.trim().toUpperCase(),
    surname: surname?.trim().toUpperCase(),
    birthdate: 'birthdate' in values ? birthdate : undefined,
  }
}
