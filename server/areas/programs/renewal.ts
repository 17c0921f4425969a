import { now } from '../../clock'
import { cancel, onDue, schedule } from '../../dueWork'
import { inSlices } from '../../store/inSlices'
import { db } from '../../store/store'
import { renewProgram } from './assignments'

interface Renewal {
  programId: string
  /** The professional id of whoever has changed the program. */
  by: string
  followers: readonly { clientId: string; assignmentId: string }[]
}

const KIND = 'renewProgram'
const MINUTE = 60_000
const planned = (programId: string) => db.DueWork.findOne(`${KIND} ${programId}`)

/**
 * Notes, together with the new version of a program, who gets it: if the server stops before all of them have it,
 * it goes on later.
 */
export const planRenewal = (renewal: Renewal) =>
  schedule({ kind: KIND, key: renewal.programId, at: new Date(now().getTime() + MINUTE), payload: renewal })

export async function finishRenewal(programId: string) {
  const work = planned(programId)
  if (!work) return
  const { by, followers } = work.payload as Renewal
  const program = db.Programs.findOne(programId)!
  await inSlices(followers, ({ clientId, assignmentId }) => {
    const entry = db.Clients.findOne(clientId)?.programs?.find(held => held.idClientProgram === assignmentId)
    if (entry && !entry.removed) renewProgram(clientId, entry, program, by)
  })
  await inSlices([programId], () => cancel(KIND, programId))
}

onDue<Renewal>(KIND, renewal => {
  planRenewal(renewal)
  finishRenewal(renewal.programId).catch(error =>
    console.error('Some clients still have the former version of a program:', error),
  )
})
