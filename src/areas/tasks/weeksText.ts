import { formatNumber } from '@/core/helpers/numbers'
import { t } from '@/i18n'

/** How long a program is. */
export const weeksText = (count: number) =>
  count === 1 ? t('modals.newevent.ONEWEEK') : t('modals.newevent.WEEKS', { count })

export const daysText = (count: number) =>
  t(count === 1 ? 'modals.newprintmarketlist.ONEDAY' : 'modals.newprintmarketlist.DAYS', {
    count: formatNumber(count),
  })
