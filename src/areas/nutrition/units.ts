/**
 * Foods store their measures in the singular, such as "Rebanada" or "Slice". This file forms the plural for amounts
 * such as "2 rebanadas". It knows common measures in Spanish and English.
 */

const wordSet = (words: string) => new Set(words.split(' '))

const SPANISH = wordSet(
  'unidad pieza porción ración taza tacita vaso copa cucharada cucharadita cuchara cucharón rebanada loncha rodaja ' +
    'filete lata puñado cacito cazo medida bol tazón plato bote tarro tarrina sobre bolsa paquete envase botella barra ' +
    'barrita tableta onza pizca diente hoja gajo rama huevo bola galleta tortita tostada yogur pastilla cápsula mitad ' +
    'trozo lámina ramillete racimo',
)
/** Spanish adjectives that follow a measure and also need a plural form: "cucharadas soperas". */
const SPANISH_ADJECTIVES = wordSet(
  'grande mediana mediano pequeña pequeño entera entero sopera sopero rasa raso colmada colmado fina fino gruesa grueso',
)
const ENGLISH = wordSet(
  'unit piece portion serving cup mug glass tablespoon teaspoon spoon spoonful slice fillet can tin handful scoop ' +
    'measure bowl plate jar pot tub sachet bag packet pack bottle bar tablet ounce pinch clove leaf wedge sprig egg ball ' +
    'biscuit cookie cracker pancake yoghurt yogurt pill capsule half chunk square stick',
)
const IRREGULAR: Record<string, string> = { leaf: 'leaves', half: 'halves' }

const spanishPlural = (word: string) => {
  if (/[aeiou]$/i.test(word)) return `${word}s`
  return `${word.replace(/ó(n)$/i, 'o$1')}es`
}
const englishPlural = (word: string) => {
  const irregular = IRREGULAR[word.toLowerCase()]
  if (irregular) return word[0] + irregular.slice(1)
  return word + (/(s|x|ch|sh)$/i.test(word) ? 'es' : 's')
}

/**
 * Returns the name of a measure as it is written after an amount: "Rebanada" after 1, "Rebanadas" after any other
 * amount. Names whose plural is not known stay unchanged.
 */
export const measureFor = (name: string, amount: number) => {
  if (amount === 1) return name
  // Splits off the part of the name that is the same in the plural, such as "of bread" or "(cocida)".
  const [, measure = '', rest = ''] = /^(.*?)(\s+(?:de|con|of|with)\s.*|\s*\(.*)?$/i.exec(name.trim()) ?? []
  const words = measure.split(/\s+/)
  const contains = (known: ReadonlySet<string>, word = '') => known.has(word.toLowerCase())
  if (contains(ENGLISH, words.at(-1)) && !contains(SPANISH, words[0]))
    return [...words.slice(0, -1), englishPlural(words.at(-1)!)].join(' ') + rest
  if (!contains(SPANISH, words[0])) return name
  const [noun, ...adjectives] = words
  const plurals = adjectives.map(adjective =>
    contains(SPANISH_ADJECTIVES, adjective) ? spanishPlural(adjective) : adjective,
  )
  return [spanishPlural(noun!), ...plurals].join(' ') + rest
}
