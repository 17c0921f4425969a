import { now } from '../../time/clock'
import { onDue, onEvery, schedule } from '../../work/dueWork'
import { membersOf } from '../../connection/rights'
import { db } from '../../store/store'
import { tellParticipants } from './sessionNews'

const MINUTE = 60_000
const TOLD = 'toldStart'
const later = (minutes: number) => new Date(now().getTime() + minutes * MINUTE)

// Says that a session is about to begin, to whoever has a place, where the owner has settled it.
onEvery(
  'tellStarts',
  () => later(5),
  () => {
    const soon = { date: { $gt: now(), $lte: later(20) }, removed: { $ne: true } }
    for (const { _id } of db.Professionals.find({ 'bookingPreferences.startSessionNotify': true })) {
      const sessions = db.LiveSessions.find({ owner: { $in: membersOf(_id) }, ...soon })
      const untold = sessions.filter(session => !db.DueWork.findOne(`${TOLD} ${session._id}`))
      for (const session of untold) schedule({ kind: TOLD, key: session._id, at: session.date })
      for (const session of untold) tellParticipants('soon', [session])
    }
  },
)
/** Until it begins, the note itself tells that everybody knows. */
onDue(TOLD, () => {})
