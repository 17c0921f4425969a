import { now } from '../../time/clock'
import { onDue, repeatWork, schedule } from '../../work/dueWork'
import { membersOf } from '../../rights/rights'
import { db } from '../../store/store'
import { mailClient, type SessionNews } from './sessionMails'

const MINUTE = 60_000
const TOLD = 'toldStart'
const LETTER = 'writeOfSession'
const later = (minutes: number) => new Date(now().getTime() + minutes * MINUTE)

// Sends a mail to the participants shortly before a session, if the business has switched this on.
repeatWork(
  'tellStarts',
  () => later(5),
  () => {
    const soon = { date: { $gt: now(), $lte: later(20) }, removed: { $ne: true } }
    for (const { _id } of db.Professionals.find({ 'bookingPreferences.startSessionNotify': true })) {
      const sessions = db.LiveSessions.find({ owner: { $in: membersOf(_id) }, ...soon })
      const notTold = sessions.filter(session => !db.DueWork.findOne(`${TOLD} ${session._id}`))
      for (const { _id: sessionId, date, participants = [] } of notTold) {
        schedule({ kind: TOLD, key: sessionId, at: date })
        for (const clientId of participants)
          schedule({ kind: LETTER, at: now(), payload: { clientId, sessionId, news: 'soon' } })
      }
    }
  },
)
/** This work does nothing. It is only stored to remember that the participants have got their mails. */
onDue(TOLD, () => {})

interface Letter {
  clientId: string
  sessionId: string
  news: SessionNews
}
/** Each mail is separate work, so that a failed mail does not stop the others. */
onDue<Letter>(LETTER, ({ clientId, sessionId, news }) =>
  mailClient(clientId, db.LiveSessions.findOne(sessionId), news),
)
