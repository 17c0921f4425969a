import { cancellationEnds } from '@/both/bookingLimits'
import { formatHour, formatShortDay } from '@/core/helpers/dateTime'
import { business } from '@/core/whoAmI'
import { t } from '@/i18n'

interface Terms {
  isPaidByVoucher?: boolean
  /** The team has put the client there too late to cancel in time. */
  isFreeToLeave?: boolean
}

/** Until when something that begins then can be cancelled free of charge, in a sentence. */
export const cancelPolicy = (
  start: Date,
  { isPaidByVoucher, isFreeToLeave }: Terms = {},
  now = new Date(),
) => {
  const end = business.value && cancellationEnds(business.value, start)
  if (!end) return t('cancelpolicy.NOLIMIT')
  if (isFreeToLeave) return t('cancelpolicy.PUTTHERELATE')
  if (end < now) return t(isPaidByVoucher ? 'cancelpolicy.OVERVOUCHER' : 'cancelpolicy.OVER')
  return t('clients.clientside.session.CANCELTILL', { date: formatShortDay(end), time: formatHour(end) })
}
