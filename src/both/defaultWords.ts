import type { Language } from './contract/core'

/** A text that the application stores in documents. Each user reads it in their own language. */
type Word = Readonly<Record<Language, string>>

export const BODY_WEIGHT_NAME: Word = { es: 'Peso corporal', en: 'Body weight' }
export const GOAL_AT_SIGN_UP: Word = { es: 'Objetivo al registrarse:', en: 'Goal at the sign-up:' }
type Goal = readonly [name: Word, inFull: Word]
const GOALS: readonly [Goal, Goal, Goal] = [
  [
    { es: 'Perder peso', en: 'Lose weight' },
    { es: 'Quiero bajar de peso sin pasar hambre', en: 'I want to lose weight without going hungry' },
  ],
  [
    { es: 'Ganar músculo', en: 'Build muscle' },
    { es: 'Quiero ser más fuerte', en: 'I want to get stronger' },
  ],
  [
    { es: 'Ponerme en forma', en: 'Get in shape' },
    { es: 'Quiero sentirme mejor cada día', en: 'I want to feel better every day' },
  ],
]
/** Returns the default goals in the form in which a business stores its sign-up questions. */
export const firstGoals = (language: Language) => {
  const [[objective1, desc1], [objective2, desc2], [objective3, desc3]] = GOALS
  const words = { objective1, desc1, objective2, desc2, objective3, desc3 }
  return Object.fromEntries(Object.entries(words).map(([name, word]) => [name, word[language]])) as Record<
    keyof typeof words,
    string
  >
}

export const EXERCISE_TAGS: readonly Word[] = [
  { es: 'Pecho', en: 'Chest' },
  { es: 'Espalda', en: 'Back' },
  { es: 'Hombros', en: 'Shoulders' },
  { es: 'Brazos', en: 'Arms' },
  { es: 'Piernas', en: 'Legs' },
  { es: 'Glúteos', en: 'Glutes' },
  { es: 'Core', en: 'Core' },
  { es: 'Cardio', en: 'Cardio' },
  { es: 'Movilidad', en: 'Mobility' },
]

/** The default names of tasks on a client's calendar. */
export const TASKS: readonly Word[] = [
  { es: 'Medidas corporales', en: 'Body measurements' },
  { es: 'Fotos de progreso', en: 'Progress photos' },
  { es: 'Mensaje programado', en: 'Scheduled message' },
  { es: 'Formulario programado', en: 'Scheduled form' },
  { es: 'Correr', en: 'Running' },
  { es: 'Caminar', en: 'Walking' },
  { es: 'Bicicleta', en: 'Cycling' },
  { es: 'Elíptica', en: 'Elliptical' },
  { es: 'Remo', en: 'Rowing' },
  { es: 'Natación', en: 'Swimming' },
  { es: 'Escaleras', en: 'Stair climber' },
  { es: 'Series', en: 'Intervals' },
]

/** The default name of a meal, followed by its number: "Comida 2". */
const MEAL: Word = { es: 'Comida', en: 'Meal' }

export const NO_TAX_NAME = { es: 'Actividad exenta del IVA', en: 'Exempt from VAT' } as const
/** The unit of the heart rate. Other units are the same in all languages. */
const HEART_RATE_UNIT: Word = { es: 'ppm', en: 'bpm' }

const WORDS = [
  BODY_WEIGHT_NAME,
  NO_TAX_NAME,
  HEART_RATE_UNIT,
  { es: 'Peso', en: 'Weight' },
  ...TASKS,
  ...GOALS.flat(),
  ...EXERCISE_TAGS,
]
const isWord = (text: string) => (word: Word) => word.es === text || word.en === text

/**
 * Returns the Spanish version of a default text, and other texts unchanged. Used to compare texts that may have been
 * saved in different languages.
 */
export const comparable = (text = '') => wordIn('es', text)

/** Translates a stored default text. Texts that users have written are returned unchanged. */
export const wordIn = (language: Language, stored: string): string => {
  const word = WORDS.find(isWord(stored))
  if (word) return word[language]
  const [, number] = /^(?:Comida|Meal) (\d+)$/.exec(stored) ?? []
  if (number) return `${MEAL[language]} ${number}`
  const intro = [GOAL_AT_SIGN_UP.es, GOAL_AT_SIGN_UP.en].find(start => stored.startsWith(`${start} `))
  if (intro) return `${GOAL_AT_SIGN_UP[language]} ${wordIn(language, stored.slice(intro.length + 1))}`
  const goal = GOALS.find(([name, inFull]) =>
    isWord(stored)({ es: `${name.es} ${inFull.es}`, en: `${name.en} ${inFull.en}` }),
  )
  return goal ? goal.map(part => part[language]).join(' ') : stored
}
