import type { FoodType } from '@/both/contract/foods'
import { db } from '../store/store'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'
import { FOODS } from './foodNames'

const inBoth = <T>(es: T, en: T) => ({ es, en, default: es })

/** "Taza | Cup 160" */
const portionOf = (text: string) => {
  const [, es = '', en = '', grams] = /(.+?) \| (.+) ([\d.]+)$/.exec(text.trim()) ?? []
  return {
    es: { optionName: es, optionValue: Number(grams) },
    en: { optionName: en, optionValue: Number(grams) },
  }
}

const contentOf = (line: string) => {
  const [es = '', en = '', values = '', portions = ''] = line.split(' = ').map(part => part.trim())
  const [energy = 0, carbs = 0, protein = 0, fat = 0, fiber] = values.split(' ').map(Number)
  const options = portions ? portions.split(',').map(portionOf) : []
  return {
    name: inBoth(es, en),
    ...{ energy, carbs, protein, fat, fiber },
    options: inBoth(
      options.map(option => option.es),
      options.map(option => option.en),
    ),
  }
}

const BY_PLATFORM = { owner: 'senvara', ownerName: 'Senvara', public: true }
const BY_OWNER = { owner: PROFESSIONAL, ownerName: 'Laura Moreno Gil', team: PROFESSIONAL, public: false }
const BY_MEMBER = { ...BY_OWNER, owner: COLLABORATORS[0]!, ownerName: 'Diego Navarro' }

/** Most are the platform's; the team has written some of its own, and one waits for approval. */
export function writeFoods() {
  const dates = { createdAt: daysFromNow(-400), updatedAt: daysFromNow(-60), removed: false }
  for (const [type, lines] of Object.entries(FOODS) as [FoodType, string][]) {
    lines
      .trim()
      .split('\n')
      .forEach((line, at) => {
        const author = at % 9 === 2 ? BY_OWNER : at % 25 === 9 ? BY_MEMBER : BY_PLATFORM
        const _id = `sampleFood_${type}${at + 1}`
        db.Food.insert({ _id, type, ...contentOf(line), ...author, ...dates })
      })
  }
  db.ItemsToValidate.insert({
    _id: 'sampleWaitingFood',
    ...contentOf(
      'Pan de espelta con semillas = Spelt bread with seeds = 262 43 11 4.5 7.2 = Rebanada | Slice 45',
    ),
    ...{ type: 'specific', ...BY_MEMBER, ...dates, createdAt: daysFromNow(-2) },
    ...{ validated: false, handedInAt: daysFromNow(-2), replaces: false },
  })
}
