import { t } from '@/i18n'

export const valueLabels = () => ({
  energy: t('library.nutrition.food.ENERGY'),
  carbs: t('clients.clientside.nutrition.CARBS'),
  protein: t('library.nutrition.food.PROTEINS'),
  fat: t('library.nutrition.food.FATS'),
  fiber: t('library.nutrition.food.FIBER'),
})

export const foodTypes = () => [
  { value: 'specific' as const, label: t('library.nutrition.food.ESPECIFICFOOD') },
  { value: 'generic' as const, label: t('library.nutrition.food.GENERICFOOD') },
  { value: 'supplement' as const, label: t('library.nutrition.food.SUPLEMENT') },
]

/** The kinds of food with their plural names, for lists and filters. */
export const foodKinds = () => [
  { value: 'specific' as const, label: t('library.nutrition.food.SPECIFICS') },
  { value: 'generic' as const, label: t('library.nutrition.food.GENERICS') },
  { value: 'supplement' as const, label: t('library.nutrition.food.SUPPLEMENTS') },
]
