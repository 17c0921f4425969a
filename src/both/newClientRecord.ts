import type { NewClient } from './contract/newClients'
import type { SignUpAnswers } from './signUp'
import { BODY_WEIGHT } from './storedWords'

interface Answers {
  name: string
  surname: string
  email: string
  gender?: 'male' | 'female'
  /** As 1990-01-31. */
  birthdate?: string
  /** Centimetres and kilograms, as typed. */
  height?: string
  weight?: string
}

const weightMetric = (name: string, weight: string | undefined, at: Date) => ({
  name,
  id: BODY_WEIGHT,
  unit: 'kg',
  updatedAt: at,
  ...(weight && { current: weight, goal: weight }),
  data: [{ t: at, ...(weight && { y: weight }) }],
})

/**
 * A client as the server takes it, whether the client or the professional has given the answers. The weight is called
 * by a name in the client's language.
 */
export const newClientRecord = (
  { gender, birthdate, height, weight, ...person }: Answers,
  weightName: string,
): NewClient => ({
  personalData: {
    name: person.name.trim(),
    surname: person.surname.trim(),
    email: person.email.trim(),
    ...(gender && { gender }),
    ...(birthdate && { birthdate: new Date(`${birthdate}T00:00Z`) }),
  },
  subscriptionData: {},
  evolution: { ...(height && { height }), metrics: [weightMetric(weightName, weight, new Date())] },
})

/** What the answers of a sign-up make known of a client, with what introduces the goal. */
export const signUpRecord = (
  answers: SignUpAnswers,
  words: { weight: string; goal: string },
  tags?: readonly string[],
): NewClient => {
  const { name, surname, email, gender, birthdate, height, weight, target, originURL, lang } = answers
  const { personalData, evolution, ...record } = newClientRecord(
    { name, surname, email, gender, birthdate, height, weight },
    words.weight,
  )
  const { parq1, parq2, parq3, parq4, parq5, parq6, parq7 } = answers
  const goalText = target ? `${words.goal} ${target}` : ''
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
