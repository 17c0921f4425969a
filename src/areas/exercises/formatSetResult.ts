import { formatNumber } from '@/core/helpers/numbers'
import { t } from '@/i18n'

/** The result of one set, such as "10 x 50 kg". Leaves out values that were not recorded. */
export const formatSetResult = ({ reps, weight }: { reps?: string; weight?: string }) => {
  if (!weight) return reps ? `${reps} ${t('modals.viewworkout.REPS').toLowerCase()}` : ''
  return [reps, `${formatNumber(weight)} kg`].filter(Boolean).join(' x ')
}
