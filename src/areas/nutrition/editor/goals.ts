/**
 * The calculations of the dialog in which a trainer sets the daily targets of a plan. The trainer types either the
 * grams of each nutrient, or its share of the energy in percent.
 */
import type { PlanTarget } from '@/both/contract/nutritionPlans'
import { amountOf, ENERGY_PER_GRAM, energyOf, withEnergy } from '@/both/nutrition'

export const MACROS = ['protein', 'carbs', 'fat'] as const
export type Macro = (typeof MACROS)[number]
type MacroTexts = Record<Macro, string>

/** The values of the goals dialog, as typed. */
export interface Goals {
  kcal: string
  percent: MacroTexts
  grams: MacroTexts
}

const round = (value: number) => Math.round(value * 100) / 100
const forMacros = (value: (macro: Macro) => number | string) =>
  Object.fromEntries(MACROS.map(macro => [macro, String(value(macro))])) as MacroTexts

/** The share of a nutrient in the energy, in percent. */
export const shareOf = (macro: Macro, grams: number, energy: number) =>
  energy ? (grams * ENERGY_PER_GRAM[macro] * 100) / energy : 0
export const gramsFor = (macro: Macro, kcal: string | number, percent: string | number) =>
  round((amountOf(kcal) * amountOf(percent)) / 100 / ENERGY_PER_GRAM[macro])

export const goalsOf = (target: PlanTarget): Goals => {
  const energy = amountOf(withEnergy(target).energy)
  return {
    kcal: String(energy),
    percent: forMacros(macro => Math.round(shareOf(macro, amountOf(target[macro]), energy))),
    grams: forMacros(macro => amountOf(target[macro])),
  }
}

/** Sets the typed percentage of one nutrient, and calculates its grams. */
export const withPercent = (goals: Goals, macro: Macro, typed: string): Goals => ({
  ...goals,
  percent: { ...goals.percent, [macro]: typed },
  grams: { ...goals.grams, [macro]: String(gramsFor(macro, goals.kcal, typed)) },
})
/** Sets the typed grams of one nutrient, and calculates the percentages of all nutrients. */
export const withGrams = (goals: Goals, macro: Macro, typed: string): Goals => {
  const grams = { ...goals.grams, [macro]: typed }
  const energy = energyOf(grams)
  return {
    ...goals,
    grams,
    percent: forMacros(each => Math.round(shareOf(each, amountOf(grams[each]), energy))),
  }
}

export const percentTotal = ({ percent }: Goals) =>
  round(MACROS.reduce((sum, macro) => sum + amountOf(percent[macro]), 0))

/**
 * Returns the targets for the typed percentages, or undefined if the percentages do not add up to 100. Nutrients that
 * the user has not changed keep their exact values where possible, because the dialog shows rounded percentages.
 */
export function targetByPercent(before: PlanTarget, { kcal, percent }: Goals): PlanTarget | undefined {
  const opened = goalsOf(before)
  const isChanged = (macro: Macro) => percent[macro] !== opened.percent[macro]
  const isAnyChanged = MACROS.some(isChanged)
  if (!isAnyChanged && kcal === opened.kcal) return before
  const hasShares = energyOf(before) > 0
  if ((isAnyChanged || !hasShares) && percentTotal({ ...opened, percent }) !== 100) return undefined
  const grams = (macro: Macro) => {
    if (isAnyChanged) {
      const keepsGrams = !isChanged(macro) && kcal === opened.kcal
      return keepsGrams ? before[macro] : gramsFor(macro, kcal, percent[macro])
    }
    return gramsFor(macro, kcal, shareOf(macro, amountOf(before[macro]), energyOf(before)))
  }
  return withEnergy({
    protein: grams('protein'),
    carbs: grams('carbs'),
    fat: grams('fat'),
    proteinPercent: percent.protein,
    carbPercent: percent.carbs,
    fatPercent: percent.fat,
  })
}

export function targetByGrams(before: PlanTarget, { grams }: Goals): PlanTarget {
  const opened = goalsOf(before)
  if (MACROS.every(macro => grams[macro] === opened.grams[macro])) return before
  const { percent } = withGrams({ ...opened, grams }, 'fat', grams.fat)
  return withEnergy({
    ...grams,
    proteinPercent: percent.protein,
    carbPercent: percent.carbs,
    fatPercent: percent.fat,
  })
}

/** Compares a total with its target. Without a target, `percentage` is missing and `isOver` is false. */
export const progressOf = (total: number, target: number) =>
  target > 0
    ? { percentage: (100 * total) / target, isOver: round(total) > round(target) }
    : { isOver: false }
