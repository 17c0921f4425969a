import { now } from '../../time/clock'
import { onDue, onEvery, schedule } from '../../work/dueWork'
import { membersOf } from '../../connection/rights'
import { db } from '../../store/store'
import { writeToClient, type News } from './letters'

const MINUTE = 60_000
const TOLD = 'toldStart'
const LETTER = 'writeOfSession'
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
      for (const { _id: sessionId, date, participants = [] } of untold) {
        schedule({ kind: TOLD, key: sessionId, at: date })
        for (const clientId of participants)
          schedule({ kind: LETTER, at: now(), payload: { clientId, sessionId, news: 'soon' } })
      }
    }
  },
)
/** Until it begins, the note itself tells that everybody knows. */
onDue(TOLD, () => {})

interface Letter {
  clientId: string
  sessionId: string
  news: News
  /** As earlier versions have noted it of a series. */
  later?: number
}
/** Each letter is noted by itself: one that fails keeps no other back. */
onDue<Letter>(LETTER, ({ clientId, sessionId, news, later }) =>
  writeToClient(clientId, sessionId, news, later),
)
