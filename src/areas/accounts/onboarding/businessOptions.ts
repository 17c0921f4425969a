import { computed } from 'vue'
import { t } from '@/i18n'

/** These values are stored, so they must not change. */
const TYPES = ['training', 'nutrition', 'both', 'physiotherapy', 'other'] as const
const ICONS = ['fitness-dumbell', 'fitness-nutrition-line', 'misc-win-2', 'misc-like', 'misc-rocket'] as const
const SIZES = ['1-10', '10-25', '25-50', '50-100', '+100']

export const businessTypes = computed(() =>
  TYPES.map((value, index) => ({
    value,
    label: t(`profileprof.complete.types.${value.toUpperCase() as Uppercase<typeof value>}`),
    icon: ICONS[index],
  })),
)
export const businessSizes = computed(() =>
  SIZES.map(value => ({
    value,
    label:
      value === '+100'
        ? t('profileprof.complete.MANYCLIENTS')
        : t('profileprof.complete.CLIENTSRANGE', { range: value }),
  })),
)
