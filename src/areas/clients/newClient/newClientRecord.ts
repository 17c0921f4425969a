import type { NewClient } from '@/both/contract/newClients'
import { BODY_WEIGHT } from '@/both/storedWords'
import { dayToStore, type Day } from '@/core/helpers/days'
import { t } from '@/i18n'

interface Answers {
  name: string
  surname: string
  email: string
  gender?: 'male' | 'female'
  birthdate?: Day
  /** Centimetres and kilograms, as typed. */
  height?: string
  weight?: string
}

const weightMetric = (weight: string | undefined, at: Date) => ({
  name: t('profileprof.edit.metrics.EXAMPLE'),
  id: BODY_WEIGHT,
  unit: 'kg',
  updatedAt: at,
  ...(weight && { current: weight, goal: weight }),
  data: [{ t: at, ...(weight && { y: weight }) }],
})

/** A client as the server takes it, whether the client or the professional has given the answers. */
export const newClientRecord = ({ gender, birthdate, height, weight, ...person }: Answers): NewClient => ({
  personalData: {
    name: person.name.trim(),
    surname: person.surname.trim(),
    email: person.email.trim(),
    ...(gender && { gender }),
    ...(birthdate && { birthdate: dayToStore(birthdate) }),
  },
  subscriptionData: {},
  evolution: { ...(height && { height }), metrics: [weightMetric(weight, new Date())] },
})
