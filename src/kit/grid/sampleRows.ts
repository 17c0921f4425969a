/** Sample data for the showcase and the tests of the grid, with accents, missing values and very long names. */
export interface Person {
  _id: string
  name: string
  email: string
  plan?: string
  age?: number
  since: Date
}

const NAMES = ['Ángel', 'Begoña', 'Íñigo', 'Lucía', 'Marta', 'Núria', 'Óscar', 'Zoë', 'Ana', 'Hugo', 'Élodie']
const SURNAMES = [
  'García',
  'Muñoz',
  'Peña',
  'Sánchez',
  'López de Haro',
  "O'Brien",
  'Güell',
  'Iglesias',
  'Ruiz',
]
const PLANS = ['Entrenamiento', 'Nutrición', 'Completo', undefined]
const LONG_NAME = 'María de los Ángeles Hernández-Villalobos y Fernández de Córdoba, Marquesa de Montesclaros'

export const samplePeople = (count: number): Person[] =>
  Array.from({ length: count }, (_, at) => ({
    _id: `person${at}`,
    name:
      at === 2 ? LONG_NAME : `${NAMES[at % NAMES.length]} ${SURNAMES[(at * 7) % SURNAMES.length]} ${at + 1}`,
    email: `persona.${at + 1}@correo-de-ejemplo.es`,
    plan: PLANS[at % PLANS.length],
    age: at % 9 === 0 ? undefined : 18 + ((at * 13) % 60),
    since: new Date(2020, at % 80, 1 + (at % 28), 12),
  }))
