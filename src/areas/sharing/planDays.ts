import { MOST_DAYS, repetitionText } from '@/both/repeatedDays'
import { atNoon, dayOf, type Day } from '@/core/helpers/days'
import { datesOf, faultsOf, type Repetition } from '@/core/helpers/repetition'
import { t } from '@/i18n'

interface PlanDays {
  /** A plan can be given without a day: then it is planned later. */
  readonly day?: Day
  readonly repetition: Repetition
}

const daysFor = ({ day, repetition }: PlanDays) =>
  day ? datesOf(repetition, atNoon(day), { withLastDay: true }).map(date => dayOf(date)) : []

export const planDaysFault = ({ day, repetition }: PlanDays) => {
  if (!day) return false
  if (Object.values(faultsOf(repetition, day)).some(Boolean)) return t('modals.newevent.INCOMPLETE')
  const { length } = daysFor({ day, repetition })
  if (!length) return t('modals.newevent.NODATES')
  return length > MOST_DAYS && t('modals.multipleAsign.TOOMANYDAYS')
}

/** As calls take them. */
export const repeatDatesOf = ({ day, repetition }: PlanDays) => {
  const days = daysFor({ day, repetition }).toSorted()
  if (!days.length) return undefined
  const { repeats, weekDays } = repetition
  return { days, ...(repeats && { daysRepeat: repetitionText(weekDays, days.at(-1)!) }) }
}
