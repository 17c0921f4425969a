import { computed } from 'vue'
import { storedNumber } from '@/both/storedNumber'
import { currentLanguage, t } from '@/i18n'

const numberFormat = computed(
  () => new Intl.NumberFormat(currentLanguage.value || 'es', { maximumFractionDigits: 2 }),
)

/** A stored number in the format of the user's language: "72,5" or "72.5". Text that is not a number stays as it is. */
export const formatNumber = (value: number | string) => {
  const typed = String(value).trim()
  const number = storedNumber(typed)
  if (number === undefined) return typed
  return `${typed.startsWith('+') ? '+' : ''}${numberFormat.value.format(number)}`
}

/** The percent sign as it follows a number in the user's language: "45 %" in Spanish, "45%" in English. */
export const percentSign = computed(() =>
  new Intl.NumberFormat(currentLanguage.value || 'es', { style: 'percent' }).format(0).slice(1),
)

/** Returns "–" if the measurement is missing. */
export const withUnit = (value: number | string | undefined, unit: string) => {
  if (value === undefined || value === '') return '–'
  return formatNumber(value) + (unit === '%' ? percentSign.value : ` ${unit}`)
}

/** "1 día", "14 días" */
export const dayCount = (count: number) =>
  t(count === 1 ? 'generalwords.ONEDAY' : 'generalwords.DAYS', { count: formatNumber(count) })
