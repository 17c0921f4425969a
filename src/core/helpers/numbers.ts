import { computed } from 'vue'
import { storedNumber } from '@/both/storedNumber'
import { currentLanguage, t } from '@/i18n'

const written = computed(
  () => new Intl.NumberFormat(currentLanguage.value || 'es', { maximumFractionDigits: 2 }),
)

/** A stored number as the reader's language writes it: "72,5" or "72.5". What is no number stays as it was typed. */
export const formatNumber = (value: number | string) => {
  const typed = String(value).trim()
  const number = storedNumber(typed)
  if (number === undefined) return typed
  return `${typed.startsWith('+') ? '+' : ''}${written.value.format(number)}`
}

/** For a measure that may not have been taken. */
export const withUnit = (value: number | string | undefined, unit: string) =>
  value === undefined || value === '' ? '–' : `${formatNumber(value)} ${unit}`

/** "1 día", "14 días" */
export const dayCount = (count: number) =>
  t(count === 1 ? 'generalwords.ONEDAY' : 'generalwords.DAYS', { count: formatNumber(count) })
