import { LONGEST_NICKNAME } from '@/both/accountRules'
import type { Client } from '@/both/contract/clients'
import type { Language } from '@/both/contract/core'
import { asSpoken } from '@/both/people'
import { inOwnWords } from '@/core/helpers/lang'
import { storedDay, type Day } from '@/core/helpers/days'
import { user } from '@/core/whoAmI'

/** What clients change of themselves. */
export interface OwnProfile {
  name: string
  surname: string
  nickName: string
  birthdate?: Day
  notes: string
  phone: string
  height: string
  language: Language
  /** The new picture, once it has been uploaded. */
  photo?: string
}

export const profileValues = ({ personalData, evolution, settings, imgId }: Client): OwnProfile => ({
  name: asSpoken(personalData.name),
  surname: asSpoken(personalData.surname),
  nickName: personalData.nickName ?? '',
  birthdate: storedDay(personalData.birthdate),
  notes: inOwnWords(personalData.notes),
  phone: personalData.phone ?? '',
  height: String(evolution?.height ?? ''),
  language: user.value?.profile?.language ?? settings?.language ?? 'es',
  photo: imgId,
})

/** How other clients see somebody who has chosen no name for them. */
export const nickNameOf = ({
  name,
  surname,
  nickName,
}: Pick<OwnProfile, 'name' | 'surname' | 'nickName'>) => {
  const [initial] = surname.trim()
  const built = [name.trim(), initial && `${initial.toUpperCase()}.`].filter(Boolean).join(' ')
  return nickName.trim() ? nickName : built.slice(0, LONGEST_NICKNAME).trim()
}

/** Some of these values as the server takes them: what is absent stays as it was, and a cleared day is empty. */
export const writeProfile = ({ language: _language, photo: _photo, ...values }: Partial<OwnProfile>) => {
  const { name, surname, birthdate = '' } = values
  return {
    ...values,
    name: name?.trim().toUpperCase(),
    surname: surname?.trim().toUpperCase(),
    birthdate: 'birthdate' in values ? birthdate : undefined,
  }
}
