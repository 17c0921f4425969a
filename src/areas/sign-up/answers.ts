/**
 * The answers of the sign-up wizard: their initial values, the checks of each step, and their conversion for the
 * server.
 */
import { BODY_WEIGHT_BOUNDS, HEIGHT, isWithin, type Bounds } from '@/both/bounds'
import { isEmail, SHORTEST_PASSWORD } from '@/both/accountRules'
import { fixCapitals } from '@/both/people'
import type { Client } from '@/both/contract/clients'
import type { LeadStage } from '@/both/contract/signUp'
import type { SignUpAnswers } from '@/both/signUp'
import { BODY_WEIGHT } from '@/both/storedWords'
import { isDay, storedDay, today } from '@/core/helpers/days'
import { t } from '@/i18n'

const HEALTH = ['parq1', 'parq2', 'parq3', 'parq4', 'parq5', 'parq6', 'parq7'] as const
export type HealthQuestion = (typeof HEALTH)[number]

export type StepName =
  'account' | 'gender' | 'objective' | 'age' | 'weight' | 'height' | 'health1' | 'health2' | 'health3'

export const STAGES: Record<StepName, LeadStage> = {
  account: 'email',
  gender: 'gender',
  objective: 'goal',
  age: 'birthday',
  weight: 'weight',
  height: 'height',
  health1: 'PAR-Q',
  health2: 'PAR-Q',
  health3: 'PAR-Q',
}
export const QUESTIONS = {
  health1: HEALTH.slice(0, 2),
  health2: HEALTH.slice(2, 5),
  health3: HEALTH.slice(5),
}

export interface Values extends Partial<Record<HealthQuestion, 'si' | 'no'>> {
  name: string
  surname: string
  email: string
  /** Undefined for clients who already have an account: they are not asked for a password. */
  password?: string
  acceptsTerms: boolean
  gender?: 'male' | 'female'
  target?: string
  birthdate: string
  weight: string
  height: string
}
export type FieldErrors = { [Field in keyof Values]?: string | false }

const EMPTY_VALUES: Values = {
  name: '',
  surname: '',
  email: '',
  password: '',
  acceptsTerms: false,
  birthdate: '',
  weight: '',
  height: '',
}

/** Initial values from the link. The names are only used if the link also has the email. */
export const valuesOfLink = (person: Pick<Values, 'name' | 'surname' | 'email'>): Values => ({
  ...EMPTY_VALUES,
  ...(person.email && { ...person, name: fixCapitals(person.name), surname: fixCapitals(person.surname) }),
})

/** Initial values of an invited client, who already has an account. */
export const valuesOfClient = ({ personalData, evolution }: Client): Values => {
  const { name, surname = '', email = '', gender, birthdate } = personalData
  const weight = evolution?.metrics?.find(({ id }) => id === BODY_WEIGHT)?.data?.[0]?.y
  return {
    ...EMPTY_VALUES,
    name: fixCapitals(name),
    surname: fixCapitals(surname),
    email,
    password: undefined,
    gender: gender === 'male' || gender === 'female' ? gender : undefined,
    birthdate: storedDay(birthdate) ?? '',
    weight: String(weight ?? ''),
    height: String(evolution?.height ?? ''),
  }
}

/** Whether the text is a number within `bounds`. The server accepts at most two decimals. */
const isFigure = (typed: string, bounds: Bounds) => /^\d+(\.\d{1,2})?$/.test(typed) && isWithin(bounds)(typed)
const isBirthday = (typed: string) => isDay(typed) && typed >= '1900' && typed <= today()

const emailError = (email: string) => {
  if (!email) return t('singupform.VALIDQUESTIONVALIDEMAIL')
  return !isEmail(email) && t('singupform.VALIDQUESTIONEMAIL')
}
const healthErrors = (questions: readonly HealthQuestion[]) => (values: Values) =>
  Object.fromEntries(questions.map(name => [name, !values[name] && t('singupform.VALIDQUESTION')]))

/** Converts meters to centimeters, because many people enter "1.75". */
const toCentimeters = (height: string) =>
  Number(height) > 0 && Number(height) < 3 ? String(Math.round(Number(height) * 100)) : height

const CHECKS: Record<StepName, (values: Values) => FieldErrors> = {
  account: ({ name, surname, email, password, acceptsTerms }) => ({
    name: !name.trim() && t('profileprof.complete.NAME'),
    surname: !surname.trim() && t('profileprof.complete.SURNAME'),
    email: emailError(email.trim()),
    password:
      password !== undefined &&
      password.length < SHORTEST_PASSWORD &&
      t('clients.clientside.swal.PASSLENGTHWARN'),
    acceptsTerms: !acceptsTerms && t('clients.clientside.swal.ACCEPTTERMSWARN'),
  }),
  gender: () => ({}),
  objective: () => ({}),
  age: ({ birthdate }) => ({ birthdate: !isBirthday(birthdate) && t('profileprof.complete.BIRTHDATE') }),
  weight: ({ weight }) => ({
    weight: !isFigure(weight, BODY_WEIGHT_BOUNDS) && t('singupform.VALIDQUESTIONWEIGHT'),
  }),
  height: ({ height }) => ({
    height: !isFigure(toCentimeters(height), HEIGHT) && t('singupform.VALIDQUESTIONHEIGHT'),
  }),
  health1: healthErrors(QUESTIONS.health1),
  health2: healthErrors(QUESTIONS.health2),
  health3: healthErrors(QUESTIONS.health3),
}
/** Returns the error text of each field in this step. */
export const errorsOf = (step: StepName, values: Values) => CHECKS[step](values)
export const isStepValid = (step: StepName, values: Values) =>
  !Object.values(errorsOf(step, values)).some(Boolean)

/**
 * Converts the answers for the server. All steps must be valid. Answers to questions that the trainer does not ask are
 * left out.
 */
export const answersOf = (
  { acceptsTerms: _, ...values }: Values,
  asked: readonly StepName[],
  about: Pick<SignUpAnswers, 'originURL' | 'idSession' | 'lang'>,
): SignUpAnswers => ({
  ...(values as Values & Record<HealthQuestion, 'si' | 'no'>),
  ...about,
  name: values.name.trim(),
  surname: values.surname.trim(),
  email: values.email.trim(),
  target: asked.includes('objective') ? values.target : undefined,
  weight: asked.includes('weight') ? values.weight : undefined,
  height: asked.includes('height') ? toCentimeters(values.height) : undefined,
})
