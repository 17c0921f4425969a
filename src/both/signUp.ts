import { z } from 'zod'
import { LONGEST_REGISTRATION_LINK, SHORTEST_PASSWORD } from './accountRules'
import { BODY_WEIGHT_BOUNDS, HEIGHT } from './bounds'
import { language } from './contract/core'
import { day, numericText, text, type Shape } from './contract/define'

const healthAnswer = z.enum(['si', 'no'])

/** The answers of a new client who signs up. */
export const signUpAnswers = z.object({
  name: text(200).min(1),
  surname: text(200),
  email: text(320),
  /** Without a password, the client gets an email with a link to choose one. */
  password: z.string().min(SHORTEST_PASSWORD).max(1000).optional(),
  gender: z.enum(['male', 'female']).optional(),
  /** The selected goal, in the words of the business. */
  target: text().optional(),
  birthdate: day,
  /** In kg, as typed. */
  weight: numericText(BODY_WEIGHT_BOUNDS).optional(),
  /** In cm, as typed. */
  height: numericText(HEIGHT).optional(),
  parq1: healthAnswer,
  parq2: healthAnswer,
  parq3: healthAnswer,
  parq4: healthAnswer,
  parq5: healthAnswer,
  parq6: healthAnswer,
  parq7: healthAnswer,
  /** The address of the sign-up page, which can contain tags and services. */
  originURL: text(LONGEST_REGISTRATION_LINK),
  /** The id of the lead that was saved with these answers. */
  idSession: text(64),
  lang: language,
})
export type SignUpAnswers = Shape<typeof signUpAnswers>
