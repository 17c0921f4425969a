import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { markDone, onEventDue } from '../tasks'
import { addMissingAutomationsNote } from '../sharing'
import { inLibrary } from '../library'
import { giveProgram } from './assignments'
import { giverOf } from './nextProgram'
import { mayStillGive } from './permits'

/**
 * Some days before a program ends, adds the next program to the calendar. The next program starts when the first
 * program ends.
 */
onEventDue('nextProgramStart', {
  run({ _id, clientId, idClientProgram, nextProgramId }) {
    const client = db.Clients.findOne(clientId)!
    const ending = client.programs?.find(program => program.idClientProgram === idClientProgram)
    if (!ending || !nextProgramId) return
    const inTeamLibrary = inLibrary(client.subscriptionData.professionalId, true)
    const program = db.Programs.findOne({ ...inTeamLibrary, _id: nextProgramId })
    const by = giverOf({ clientId, idClientProgram }) ?? client.subscriptionData.professionalId
    if (program && mayStillGive(by, program))
      giveProgram({ program, clientId, by, start: dayIn(ending.timeZone, ending.endDate) })
    else {
      const missing = { type: 'workoutProgram', programId: nextProgramId, startDate: '' } as const
      addMissingAutomationsNote(clientId, [missing], ending.name)
    }
    markDone(_id)
  },
})
