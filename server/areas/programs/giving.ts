import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'
import { inLibrary } from '../library'
import { registerGiving } from '../sharing'
import { giveProgram, hasProgram, isRunning, removeClientProgram } from './assignments'
import { permitGiving, permitTaking } from './permits'
import { offeredProgram } from './programs'

registerGiving('program', {
  permit: (caller, programId) => permitGiving(caller, offeredProgram(caller, programId)),
  give: (team, _id) =>
    db.Programs.findOne({ _id, ...inLibrary(team, true) }) &&
    (({ client, by, day, giftId }) => {
      // Reads the program again for each client, because it may be changed while this work is running.
      const program = db.Programs.findOne(_id)!
      giveProgram({ program, clientId: client._id, by, start: day, assignmentId: giftId })
    }),
  has: ({ client, day: start, giftId: assignmentId }, programId) =>
    hasProgram(client, { programId, start, assignmentId }),
  refuseDuplicate: () => refuse('programThere'),
  holders: (clients, programId, { today }) =>
    clients.filter(
      ({ programs, subscriptionData }) =>
        !subscriptionData.archived && programs?.some(isRunning(programId, today)),
    ),
  permitTaking,
  take({ _id, programs = [] }, programId, from) {
    for (const entry of programs.filter(isRunning(programId, from.today)))
      removeClientProgram(_id, entry, from)
  },
})
