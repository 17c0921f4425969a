import { MOST_DAYS, repetitionText } from '@/both/repeatedDays'
import { atNoon, dayOf, type Day } from '@/core/helpers/days'
import { datesOf, faultsOf, type Repetition } from '@/core/helpers/repetition'
import { t } from '@/i18n'

interface PlanDays {
  /** Undefined if the plan is assigned without days. The days can be planned later. */
  readonly day?: Day
  readonly repetition: Repetition
}

const daysFor = ({ day, repetition }: PlanDays) =>
  day ? datesOf(repetition, atNoon(day), { withLastDay: true }).map(date => dayOf(date)) : []

/** Returns the error text if the repetition is incomplete, has no dates or has too many. Otherwise returns false. */
export const planDaysFault = ({ day, repetition }: PlanDays) => {
  if (!day) return false
  if (Object.values(faultsOf(repetition, day)).some(Boolean)) return t('modals.newevent.INCOMPLETE')
  const { length } = daysFor({ day, repetition })
  if (!length) return t('modals.newevent.NODATES')
  return length > MOST_DAYS && t('modals.multipleAsign.TOOMANYDAYS')
}

/** Converts the days to arguments for the server. */
export const repeatDatesOf = ({ day, repetition }: PlanDays) => {
  const days = daysFor({ day, repetition }).toSorted()
  if (!days.length) return undefined
  const { repeats, weekDays } = repetition
  return { days, ...(repeats && { daysRepeat: repetitionText(weekDays, days.at(-1)!) }) }
}
