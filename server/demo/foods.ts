import type { FoodType } from '@/both/contract/foods'
import { db } from '../store/store'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'
import { GENERIC, MEASURES, SPECIFIC, SUPPLEMENT } from './foodNames'

const translated = <T>(es: T, en: T) => ({ es, en, default: es })

/** Reads a text such as "T160 C20": letters from `MEASURES`, with grams. */
const measures = (text: string) =>
  text.split(' ').map(measure => {
    const [es = '', en = ''] = MEASURES[measure[0] as keyof typeof MEASURES].split('|')
    return { es, en, grams: Number(measure.slice(1)) }
  })
/** Reads a text such as "Manzana~Apple 105, Kiwi~Kiwi 90": names in two languages, with grams. */
const equivalences = (text: string) =>
  text.split(', ').map(one => {
    const [, es = '', en = '', grams] = /(.+)~(.+) (\d+)$/.exec(one) ?? []
    return { es, en, grams: Number(grams) }
  })

const contentOf = (line: string, type: FoodType) => {
  const [es = '', en = '', values = '', portions = ''] = line.split('|')
  const [energy = 0, carbs = 0, protein = 0, fat = 0, fiber] = values.split(' ').map(Number)
  const list = type === 'generic' ? equivalences(portions) : measures(portions)
  const options = (language: 'es' | 'en') =>
    list.map(portion => ({ optionName: portion[language], optionValue: portion.grams }))
  return {
    type,
    name: translated(es, en),
    energy,
    carbs,
    protein,
    fat,
    ...(fiber !== undefined && { fiber }),
    options: translated(options('es'), options('en')),
  }
}

const BY_PLATFORM = { owner: 'senvara', ownerName: 'Senvara', public: true }
const BY_OWNER = { owner: PROFESSIONAL, ownerName: 'Laura Moreno Gil', team: PROFESSIONAL, public: false }
const BY_MEMBER = { ...BY_OWNER, owner: COLLABORATORS[0]!, ownerName: 'Diego Navarro' }

/** Writes the foods. Most belong to the platform, some to the team, and one waits for approval. */
export function writeFoods() {
  const dates = { createdAt: daysFromNow(-400), updatedAt: daysFromNow(-60), removed: false }
  for (const [type, lines] of Object.entries({
    generic: GENERIC,
    specific: SPECIFIC,
    supplement: SUPPLEMENT,
  })) {
    lines
      .trim()
      .split('\n')
      .forEach((line, at) => {
        const author = at % 12 === 2 ? BY_OWNER : at % 25 === 9 ? BY_MEMBER : BY_PLATFORM
        const _id = `sampleFood_${type}${at + 1}`
        db.Food.insert({ _id, ...contentOf(line, type as FoodType), ...author, ...dates })
      })
  }
  db.ItemsToValidate.insert({
    _id: 'sampleWaitingFood',
    ...contentOf('Pan de espelta con semillas|Spelt bread with seeds|262 43 11 4.5 7.2|R45', 'specific'),
    ...BY_MEMBER,
    ...dates,
    createdAt: daysFromNow(-2),
    type: 'specific',
    validated: false,
    handedInAt: daysFromNow(-2),
    replaces: false,
  })
}
