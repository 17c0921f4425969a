import { repetitionText } from '@/both/repeatedDays'
import { atNoon, dayOf, type Day } from '@/core/helpers/days'
import { datesOf, type Repetition } from '@/core/helpers/repetition'
import { repetitionFault } from '@/kit/forms'

interface PlanDays {
  /** Undefined if the plan is assigned without days. The days can be planned later. */
  readonly day?: Day
  readonly repetition: Repetition
}

const daysFor = ({ day, repetition }: PlanDays) =>
  day ? datesOf(repetition, atNoon(day), { withLastDay: true }).map(date => dayOf(date)) : []

/** Returns the error text of the repetition, or false. */
export const planDaysFault = ({ day, repetition }: PlanDays) => !!day && repetitionFault(repetition, day)

/** Converts the days to arguments for the server. */
export const repeatDatesOf = ({ day, repetition }: PlanDays) => {
  const days = daysFor({ day, repetition }).toSorted()
  if (!days.length) return undefined
  const { repeats, weekDays } = repetition
  return { days, ...(repeats && { daysRepeat: repetitionText(weekDays, days.at(-1)!) }) }
}
