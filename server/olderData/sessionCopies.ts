import { defineBulkWork } from '../work/bulkWork'
import { db } from '../store/store'

const cutting = defineBulkWork('cutSessionCopies', (sessionId: string) => (clientId: string) => {
  for (const { _id, payload } of db.CalEvents.find({ 'payload._id': sessionId, clientId })) {
    const others = payload!.participants?.some(id => id !== clientId)
    if (others) db.CalEvents.change(_id, draft => (draft.payload!.participants = [clientId]))
  }
})

/**
 * Removes the other participants from each client's copy of a session. In sessions with thousands of participants,
 * these copies filled the memory.
 */
export function cutSessionCopies() {
  for (const { _id, participants = [], participantsLog = [] } of db.LiveSessions.find()) {
    const clients = new Set([...participants, ...participantsLog.map(({ clientId }) => clientId)])
    if (clients.size > 1) cutting.enqueue(_id, _id, [...clients])
  }
}
