/** The stages at which people leave the sign-up: the last word of their text, and the words of the exported file. */
export const LEAD_STAGES = {
  email: ['EMAIL', 'Completar email'],
  gender: ['GENDER', 'Completar género'],
  goal: ['GOAL', 'Completar objetivo '],
  birthday: ['BIRTHDAY', 'Completar fecha de nacimiento'],
  weight: ['WEIGHT', 'Completar peso'],
  height: ['HEIGHT', 'Completar altura'],
  'PAR-Q': ['PARQ', 'Completar PAR-Q '],
  underpayment: ['UNDERPAYMENT', 'Completar datos de tarjeta'],
} as const

export const leadStage = (type = '') =>
  Object.hasOwn(LEAD_STAGES, type) ? LEAD_STAGES[type as keyof typeof LEAD_STAGES] : undefined
