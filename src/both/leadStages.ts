import type { LeadStage } from './contract/signUp'

/**
 * The steps at which users abandon the sign-up. Each step has its key in the texts `leads.stages`, and its name in
 * exported files.
 */
const WORDS = {
  email: ['EMAIL', 'Completar email'],
  gender: ['GENDER', 'Completar género'],
  goal: ['GOAL', 'Completar objetivo '],
  birthday: ['BIRTHDAY', 'Completar fecha de nacimiento'],
  weight: ['WEIGHT', 'Completar peso'],
  height: ['HEIGHT', 'Completar altura'],
  'PAR-Q': ['PARQ', 'Completar PAR-Q '],
  underpayment: ['UNDERPAYMENT', 'Completar datos de tarjeta'],
} as const satisfies Record<Exclude<LeadStage, 'limit_vacancies'>, readonly [string, string]>

export const leadStage = (type = '') =>
  Object.hasOwn(WORDS, type) ? WORDS[type as keyof typeof WORDS] : undefined
