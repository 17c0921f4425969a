import type { Client } from '@/both/contract/clients'
import { fixCapitals } from '@/both/people'
import { NO_SERVICE, normalTagName, servicesToStore } from '@/both/storedWords'
import { translateStoredWord } from '@/core/helpers/lang'
import { storedDay } from '@/core/helpers/days'

/**
 * Returns the initial values of the profile form. Every field must be listed, even with the value undefined. Otherwise,
 * the form would keep the value of the previous client.
 */
export const profileValues = ({ personalData, subscriptionData, evolution, tags = [] }: Client) => ({
  name: fixCapitals(personalData.name),
  surname: fixCapitals(personalData.surname),
  email: personalData.email ?? '',
  phone: personalData.phone ?? '',
  birthdate: storedDay(personalData.birthdate),
  gender: personalData.gender ?? '',
  height: String(evolution?.height ?? ''),
  notes: translateStoredWord(personalData.notes),
  mode: subscriptionData.mode as 'remote' | 'presential' | 'hybrid' | undefined,
  services: (personalData.services ?? []).filter(service => service !== NO_SERVICE),
  tags: [...tags],
  archivedAt: subscriptionData.archivedAt,
})
export type ProfileValues = ReturnType<typeof profileValues>

/**
 * Converts form values to the format of the server. Fields that are missing in `values` are not changed. A date that
 * the user has removed is sent as an empty text.
 */
export const toServerFormat = (values: Partial<ProfileValues>) => {
  const { name, surname, birthdate = '', services, tags } = values
  return {
    ...values,
    name: name?.trim().toUpperCase(),
    surname: surname?.trim().toUpperCase(),
    birthdate: 'birthdate' in values ? birthdate : undefined,
    services: services && servicesToStore(services),
    tags: tags?.map(normalTagName),
  }
}
