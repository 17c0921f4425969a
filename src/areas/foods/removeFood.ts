import { removeItem } from '@/areas/library'
import { call } from '@/core/connection'
import { t } from '@/i18n'

export const removeFood = (foodId: string) =>
  removeItem({
    text: t('library.nutrition.food.NOTRETURN'),
    removed: t('library.nutrition.food.DELETEOK'),
    action: () => call('removeFood', foodId),
  })
