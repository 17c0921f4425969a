/**
 * The kinds of library items that can be given to clients, with their names in both languages. The page sends these
 * names to the server, in the language of the user.
 */
const WORDS = {
  workout: { es: 'entrenamiento', en: 'workout' },
  program: { es: 'programa', en: 'program' },
  nutritionPlan: { es: 'plan de nutrición', en: 'nutrition plan', former: 'plan nutricional' },
  document: { es: 'documento', en: 'document' },
  form: { es: 'formulario', en: 'form' },
} as const
export type GivenKind = keyof typeof WORDS

export const wordOf = (kind: GivenKind, language: string) => WORDS[kind][language === 'en' ? 'en' : 'es']

/** Returns the kind of item for its name in any language. */
export const kindOf = (word: string) =>
  (Object.keys(WORDS) as GivenKind[]).find(kind =>
    Object.values(WORDS[kind]).some(known => known === word.toLowerCase().replace(/:$/, '')),
  )
