import type { ProgramOfClient } from '@/both/contract/clients'
import { Programs } from '@/collections'
import { plannedDay } from '@/core/helpers/days'

type Dates = Pick<ProgramOfClient, 'startDay' | 'startDate' | 'endDay' | 'endDate'>

/** Returns the period of a client's program. `end` is the day after the last day. */
export const programDays = ({ startDay, startDate, endDay, endDate }: Dates) => ({
  start: plannedDay({ day: startDay, date: startDate }),
  end: plannedDay({ day: endDay, date: endDate }),
})

/**
 * Returns the name of a client's program. If the client's copy has no name, returns the name of the program in the
 * library, so `Programs` must be loaded.
 */
export const programName = ({ name, idProgram }: Partial<Pick<ProgramOfClient, 'name' | 'idProgram'>>) =>
  name ?? Programs.findOne(idProgram ?? '')?.name ?? ''
