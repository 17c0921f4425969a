import { MOST_DAYS } from '@/both/repeatedDays'
import { atNoon, type Day } from '@/core/helpers/days'
import { datesOf, faultsOf, type Repetition } from '@/core/helpers/repetition'
import { t } from '@/i18n'

/**
 * Returns the error text if the repetition is incomplete, has no dates or has too many. Otherwise returns false.
 * `withLastDay`: see `datesOf`.
 */
export const repetitionFault = (rule: Repetition, start: Day | undefined, { withLastDay = true } = {}) => {
  if (Object.values(faultsOf(rule, start)).some(Boolean)) return t('modals.newevent.INCOMPLETE')
  if (!start) return false
  const { length } = datesOf(rule, atNoon(start), { withLastDay })
  if (!length) return t('modals.newevent.NODATES')
  return length > MOST_DAYS && t('modals.multipleAsign.TOOMANYDAYS')
}
