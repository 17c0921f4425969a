import { z } from 'zod'
import { LONGEST_REGISTRATION_LINK, SHORTEST_PASSWORD } from './accountRules'
import { BODY_WEIGHT_BOUNDS, HEIGHT } from './bounds'
import { language } from './contract/core'
import { day, figure, text, type Shape } from './contract/define'

const healthAnswer = z.enum(['si', 'no'])

/** What somebody has answered who wants to become a client. */
export const signUpAnswers = z.object({
  name: text(200).min(1),
  surname: text(200),
  email: text(320),
  /** Without one, a mail brings a link to choose it. */
  password: z.string().min(SHORTEST_PASSWORD).max(1000).optional(),
  gender: z.enum(['male', 'female']).optional(),
  /** The goal that was chosen, in the professional's words. */
  target: text().optional(),
  birthdate: day,
  /** Kilograms and centimetres, as typed. */
  weight: figure(BODY_WEIGHT_BOUNDS).optional(),
  height: figure(HEIGHT).optional(),
  parq1: healthAnswer,
  parq2: healthAnswer,
  parq3: healthAnswer,
  parq4: healthAnswer,
  parq5: healthAnswer,
  parq6: healthAnswer,
  parq7: healthAnswer,
  /** The address of the page, with what the link says of tags and services. */
  originURL: text(LONGEST_REGISTRATION_LINK),
  /** The lead that was saved with these answers. */
  idSession: text(64),
  lang: language,
})
export type SignUpAnswers = Shape<typeof signUpAnswers>
