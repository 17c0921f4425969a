import type { Plan } from '@/both/contract/products'
import type { Day } from '@/core/helpers/days'
import { formatAmount } from '@/core/helpers/money'
import { t } from '@/i18n'

export const WAYS = ['noInvitation', 'sendInvitation', 'sendPlan', 'sendLink'] as const
export type Way = (typeof WAYS)[number]

export interface NewClientValues {
  /** How the client is added. Empty until the user has chosen. */
  way: Way | ''
  email: string
  name: string
  surname: string
  plan: string
  height?: number
  weight?: number
  gender?: 'male' | 'female'
  birthdate?: Day
  /** Contains the name of one tag, or is empty. */
  tags: string[]
  services: string[]
  collaborators: string[]
}

export const emptyValues = (way: Way | '' = ''): NewClientValues => ({
  way,
  email: '',
  name: '',
  surname: '',
  plan: '',
  tags: [],
  services: [],
  collaborators: [],
})

/** Returns the values after the user has chosen another way. The tag, the services and the trainers stay chosen. */
export const changeWay = (
  { tags, services, collaborators }: NewClientValues,
  way?: Way,
): NewClientValues => ({ ...emptyValues(way), tags, services, collaborators })

/** Returns the tag that the new client gets. Clients who are offered a plan get none. */
export const tagsToGive = ({ way, tags }: NewClientValues) => (way === 'sendPlan' ? [] : tags)

/** Whether all required fields are filled in. The required fields depend on how the client is added (`way`). */
export const isComplete = ({ way, email, name, surname, plan }: NewClientValues) => {
  if (!way || way === 'sendLink') return !!way
  return [email, name, surname, way === 'sendPlan' ? plan : 'none'].every(text => text.trim())
}

/** Compares a number of months (`frecuency`), which can be stored as a number or as text. */
const equals = (stored: unknown, count: number) => Number(stored) === count

/** Returns the name and price of a plan, such as "Runners -- 39,90 € al mes". */
export const planText = ({ name, price, currency, frecuency }: Plan) => {
  const every = equals(frecuency, 1)
    ? t('modals.newclient.EACHMONTHS')
    : `${t('landingpage.EACH')} ${frecuency} ${t('landingpage.MONTHS')}`
  return `${name} -- ${formatAmount(price, currency)} ${every}`
}
