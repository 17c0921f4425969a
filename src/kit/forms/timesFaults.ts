import { minutesBetween } from '@/core/helpers/clock'
import { t } from '@/i18n'

/** The texts to show at when something starts and ends. */
export const timesFaults = (from: string, until: string) => ({
  from: !from && t('createEventFlow.NOHOUR'),
  until: until
    ? !!from && minutesBetween(from, until) <= 0 && t('createEventFlow.ERRORENDHOUR')
    : t('createEventFlow.NOHOUR'),
})
