import { paysOn } from '@/both/clientSubscription'
import { db } from '../../store/store'
import { dayIn } from '../../timeZones'
import { markDone, onItsTime } from '../calendar/deliveries'
import { archive } from '../clients/archiving'
import { noteAutomationsLeft } from '../clients/automationNotes'
import { inLibrary } from '../library/approval'
import { archivingDate, giveProgram } from './assignments'

/** Some days before a program ends, the next one is put after it. */
onItsTime('nextProgramStart', {
  run({ _id, clientId, professionalId: by, idClientProgram, nextProgramId }) {
    const client = db.Clients.findOne(clientId)!
    const ending = client.programs?.find(program => program.idClientProgram === idClientProgram)
    if (!ending || !nextProgramId) return
    const inReach = inLibrary(client.subscriptionData.professionalId, true)
    const program = db.Programs.findOne({ ...inReach, _id: nextProgramId })
    if (program) giveProgram({ program, clientId, by, start: dayIn(ending.timeZone, ending.endDate) })
    else {
      const left = { type: 'workoutProgram', programId: nextProgramId, startDate: '' } as const
      noteAutomationsLeft(clientId, [left], ending.name)
    }
    markDone(_id)
  },
})

/** Whoever has taken out a subscription since stays. */
onItsTime('archiveClient', {
  at: archivingDate,
  run({ _id, clientId }) {
    const client = db.Clients.findOne(clientId)!
    if (!paysOn(client.subscriptionData)) archive(client)
    markDone(_id)
  },
})
