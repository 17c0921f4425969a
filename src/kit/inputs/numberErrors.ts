import type { Bounds } from '@/both/bounds'
import type { Reading } from '@/core/helpers/readNumber'
import { currentLanguage, t } from '@/i18n'

const format = (number = 0) =>
  new Intl.NumberFormat(currentLanguage.value || 'es', { maximumFractionDigits: 10 }).format(number)

/** Returns the error text for a number that is not accepted. The text also says how the number was understood. */
export const numberErrorText = ({ fault, number }: Reading, { min, max, decimals }: Required<Bounds>) => {
  const understood = { number: format(number) }
  switch (fault) {
    case undefined:
      return ''
    case 'UNREADABLE':
      return t('kit.number.UNREADABLE', { example: format(decimals ? 72.5 : 12) })
    case 'DOUBTFUL':
      return t('kit.number.DOUBTFUL', understood)
    case 'LOW':
      return t('kit.number.LOW', { ...understood, min: format(min) })
    case 'HIGH':
      return t('kit.number.HIGH', { ...understood, max: format(max) })
    case 'PRECISE':
      return decimals
        ? t('kit.number.PRECISE', { ...understood, decimals })
        : t('kit.number.WHOLE', understood)
  }
}
