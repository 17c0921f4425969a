import { minutesBetween } from '@/core/helpers/clock'
import { t } from '@/i18n'

/** Returns the error texts for a start and an end time, such as "09:30". False: no error. */
export const timesFaults = (from: string, until: string) => ({
  from: !from && t('createEventFlow.NOHOUR'),
  until: until
    ? !!from && minutesBetween(from, until) <= 0 && t('createEventFlow.ERRORENDHOUR')
    : t('createEventFlow.NOHOUR'),
})
