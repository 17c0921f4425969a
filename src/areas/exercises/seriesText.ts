import { formatNumber } from '@/core/helpers/numbers'
import { t } from '@/i18n'

/** "10 x 50 kg". Values that were not recorded are left out. */
export const seriesText = ({ reps, weight }: { reps?: string; weight?: string }) => {
  if (!weight) return reps ? `${reps} ${t('modals.viewworkout.REPS').toLowerCase()}` : ''
  return [reps, `${formatNumber(weight)} kg`].filter(Boolean).join(' x ')
}
