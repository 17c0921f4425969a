import { t } from '@/i18n'

/** Returns the length of a program as a text. */
export const weeksText = (count: number) =>
  count === 1 ? t('modals.newevent.ONEWEEK') : t('modals.newevent.WEEKS', { count })
