import { removeItem } from '@/areas/library'
import { Food } from '@/collections'
import { call } from '@/core/connection'
import { selectByLang } from '@/core/helpers/lang'
import { t } from '@/i18n'

export const removeFood = (foodId: string) =>
  removeItem({
    id: foodId,
    about: selectByLang(Food.findOne(foodId)?.name),
    text: t('library.nutrition.food.NOTRETURN'),
    removed: t('library.nutrition.food.DELETEOK'),
    action: version => call('removeFood', foodId, version),
  })
