import type { ProgramOfClient } from '@/both/contract/clients'
import { Programs } from '@/collections'
import { plannedDay } from '@/core/helpers/days'

type Dates = Pick<ProgramOfClient, 'startDay' | 'startDate' | 'endDay' | 'endDate'>

/** Returns the first day of a client's program, and the day after its last. */
export const programDays = ({ startDay, startDate, endDay, endDate }: Dates) => ({
  start: plannedDay({ day: startDay, date: startDate }),
  end: plannedDay({ day: endDay, date: endDate }),
})

/**
 * Returns the name of a client's program. If it has none of its own, the name from the library is used, so `Programs`
 * must be loaded.
 */
export const programName = ({ name, idProgram }: Partial<Pick<ProgramOfClient, 'name' | 'idProgram'>>) =>
  name ?? Programs.findOne(idProgram ?? '')?.name ?? ''
