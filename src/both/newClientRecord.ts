import type { Language } from './contract/core'
import type { NewClient } from './contract/newClients'
import { BODY_WEIGHT_NAME, GOAL_AT_SIGN_UP } from './defaultWords'
import type { SignUpAnswers } from './signUp'
import { BODY_WEIGHT } from './storedWords'

interface Answers {
  name: string
  surname: string
  email: string
  gender?: 'male' | 'female'
  /** Format: 1990-01-31. */
  birthdate?: string
  /** In cm, as typed. */
  height?: string
  /** In kg, as typed. */
  weight?: string
}

/** The measure that every client has from the beginning. `weight` is in kg, as typed. */
export const weightMetric = (language: Language, at: Date, weight?: string) => ({
  name: BODY_WEIGHT_NAME[language],
  id: BODY_WEIGHT,
  unit: 'kg',
  updatedAt: at,
  ...(weight && { current: weight }),
  data: [{ t: at, ...(weight && { y: weight }) }],
})

/** Creates the record of a new client from the answers of the client or the trainer. */
export const newClientRecord = (
  { gender, birthdate, height, weight, ...person }: Answers,
  language: Language,
): NewClient => ({
  personalData: {
    name: person.name.trim(),
    surname: person.surname.trim(),
    email: person.email.trim(),
    ...(gender && { gender }),
    ...(birthdate && { birthdate: new Date(`${birthdate}T00:00Z`) }),
  },
  subscriptionData: {},
  evolution: {
    ...(height && { height }),
    metrics: [weightMetric(language, new Date(), weight)],
  },
})

/** Creates the record of a client who signs up. */
export const signUpRecord = (answers: SignUpAnswers, tags?: readonly string[]): NewClient => {
  const { name, surname, email, gender, birthdate, height, weight, target, originURL, lang } = answers
  const { personalData, evolution, ...record } = newClientRecord(
    { name, surname, email, gender, birthdate, height, weight },
    lang,
  )
  const { parq1, parq2, parq3, parq4, parq5, parq6, parq7 } = answers
  const goalText = target ? `${GOAL_AT_SIGN_UP[lang]} ${target}` : ''
  return {
    ...record,
    personalData: {
      ...personalData,
      notes: goalText,
      parQ: [parq1, parq2, parq3, parq4, parq5, parq6, parq7],
      originURL,
    },
    evolution: { ...evolution, goalText },
    consents: { terms: true, updateDate: new Date() },
    settings: { language: lang },
    ...(tags && { tags: [...tags] }),
  }
}
