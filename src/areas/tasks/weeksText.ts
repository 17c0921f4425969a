import { t } from '@/i18n'

/** How long a program is. */
export const weeksText = (count: number) =>
  count === 1 ? t('modals.newevent.ONEWEEK') : t('modals.newevent.WEEKS', { count })
