import type { ClientInfo } from '@/both/contract/clientRecord'
import type { Client } from '@/both/contract/clients'
import { asSpoken } from '@/both/people'
import { NO_SERVICE, normalTagName } from '@/both/storedWords'
import { atNoon, dayOf, type Day } from '@/core/helpers/days'

const PERSONAL = ['phone', 'birthdate', 'gender', 'height', 'notes'] as const

const dayIn = (date?: Date) => date && dayOf(date)

/** What the profile editor starts with: every field, or one would still hold what the client before had. */
export const profileValues = ({ personalData, subscriptionData, evolution, tags = [] }: Client) => ({
  name: asSpoken(personalData.name),
  surname: asSpoken(personalData.surname),
  phone: personalData.phone ?? '',
  birthdate: dayIn(personalData.birthdate),
  gender: personalData.gender ?? '',
  height: String(evolution?.height ?? ''),
  notes: personalData.notes ?? '',
  mode: subscriptionData.mode as ClientInfo['mode'],
  services: (personalData.services ?? []).filter(service => service !== NO_SERVICE),
  tags: [...tags],
  archivedAt: dayIn(subscriptionData.archivedAt) as Day | undefined,
})
export type ProfileValues = ReturnType<typeof profileValues>

/** What is saved of it. Who may not see the personal data does not send any. */
export const clientInfoOf = (_id: string, values: ProfileValues, seesPersonalData: boolean): ClientInfo => {
  const { name, surname, birthdate, mode, archivedAt } = values
  const info: ClientInfo = {
    _id,
    name: name.trim().toUpperCase(),
    surname: surname.trim().toUpperCase(),
    mode,
  }
  if (archivedAt) info.archivedAt = atNoon(archivedAt)
  if (!seesPersonalData) return info
  const personal = Object.fromEntries(PERSONAL.map(field => [field, values[field]]))
  return { ...info, ...personal, birthdate: birthdate ?? '' }
}

export const servicesOf = ({ services }: ProfileValues) => (services.length ? services : [NO_SERVICE])
export const tagsOf = ({ tags }: ProfileValues) => tags.map(normalTagName)
