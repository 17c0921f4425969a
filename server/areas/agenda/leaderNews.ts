/** Tells team members by mail when they become the leader of a session. The leader is stored as `owner`. */
import type { Professional } from '@/both/contract/core'
import type { LiveSession } from '@/both/contract/liveSessions'
import { letter, writeToMember } from '../../mails/letter'
import { db } from '../../store/store'
import { serverText, type LetterKey, type ServerValues } from '../../texts'
import { now } from '../../time/clock'
import { zoneOf } from '../../time/timeZones'
import { debounceNotices, type NoticedChange } from '../../work/dueWork'
import { listSessions, timeText } from './sessionMails'
import type { SessionChange } from './participants'

export const mailLeader = (leader: Professional, key: LetterKey, values: ServerValues) =>
  writeToMember(leader, letter(key, values, '/agenda'))

/** Returns the title and time of a session, in the time zone of its leader. */
export const describeSession = (leader: Professional, session: LiveSession) =>
  serverText('agenda.line', { title: session.title, when: timeText(session, zoneOf(leader.userId)) })

/**
 * If a session gets a new leader, returns a change for the former leader and a change for the new leader. The boolean
 * in each change is true for the former leader.
 */
export const leaderChanges = ({ before, after }: SessionChange): NoticedChange<boolean>[] =>
  before?.owner === after.owner
    ? []
    : [before?.owner, after.owner].flatMap(leader =>
        leader ? [[leader, after._id, leader === before?.owner] as const] : [],
      )

/** Sends mails to team members who have become the leader of sessions. */
export const tellLeaders = debounceNotices<boolean>('changedLeader', (leaderId, sessions) => {
  const leader = db.Professionals.findOne(leaderId)
  const handedOver = sessions
    .flatMap(([_id, hasLedBefore]) => (hasLedBefore ? [] : (db.LiveSessions.findOne(_id) ?? [])))
    .filter(({ owner, date, removed }) => owner === leaderId && date > now() && !removed)
    .toSorted((one, other) => +one.date - +other.date)
  if (!leader || !handedOver.length) return
  const { lines, more } = listSessions(handedOver, session => timeText(session, zoneOf(leader.userId)))
  mailLeader(leader, 'agenda.led', { count: handedOver.length, lines, more })
})
