import type { ProgramOfClient } from '@/both/contract/clients'
import { Programs } from '@/collections'
import { plannedDay } from '@/core/helpers/days'

type Dates = Pick<ProgramOfClient, 'startDay' | 'startDate' | 'endDay' | 'endDate'>

/** The first day of a client's program, and the one after its last. */
export const programDays = ({ startDay, startDate, endDay, endDate }: Dates) => ({
  start: plannedDay({ day: startDay, date: startDate }),
  end: plannedDay({ day: endDay, date: endDate }),
})

/** Some have no name of their own: those are called as in the library, whose names have to be at hand. */
export const programName = ({ name, idProgram }: Partial<Pick<ProgramOfClient, 'name' | 'idProgram'>>) =>
  name ?? Programs.findOne(idProgram ?? '')?.name ?? ''
