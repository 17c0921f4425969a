import { cancellationEnds } from '@/both/bookingLimits'
import { formatHour, formatDayInText } from '@/core/helpers/dateTime'
import { business } from '@/core/whoAmI'
import { t } from '@/i18n'

interface Terms {
  isPaidByVoucher?: boolean
  /**
   * Whether the client can cancel free of charge until the session starts, because the team has booked the client or
   * moved the session after the deadline.
   */
  isFreeToLeave?: boolean
}

/** Says until when a booking can be canceled free of charge. `start` is the start of the session. */
export const cancelPolicy = (
  start: Date,
  { isPaidByVoucher, isFreeToLeave }: Terms = {},
  now = new Date(),
) => {
  const end = business.value && cancellationEnds(business.value, start)
  if (!end) return t('cancelpolicy.NOLIMIT')
  if (isFreeToLeave) return t('cancelpolicy.PUTTHERELATE')
  if (end < now) return t(isPaidByVoucher ? 'cancelpolicy.OVERVOUCHER' : 'cancelpolicy.OVER')
  return t('clients.clientside.session.CANCELTILL', { date: formatDayInText(end), time: formatHour(end) })
}
