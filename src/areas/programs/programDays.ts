import type { ProgramOfClient } from '@/both/contract/clients'
import { plannedDay } from '@/core/helpers/days'

type Dates = Pick<ProgramOfClient, 'startDay' | 'startDate' | 'endDay' | 'endDate'>

/** The first day of a client's program, and the one after its last. */
export const programDays = ({ startDay, startDate, endDay, endDate }: Dates) => ({
  start: plannedDay({ day: startDay, date: startDate }),
  end: plannedDay({ day: endDay, date: endDate }),
})
