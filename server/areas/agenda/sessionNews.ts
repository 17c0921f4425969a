import type { LiveSession } from '@/both/contract/liveSessions'
import { now } from '../../time/clock'
import { onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'
import { NOT_ARCHIVED } from '../sharing'
import { sessionWith, soon } from './bookingNews'
import { writeToClient, type News } from './letters'

interface Letter {
  clientId: string
  sessionId: string
  news: News
  /** On how many later dates of a series the same is true. */
  later: number
}
const LETTER = 'writeOfSession'
const MOVE = 'tellMove'

onDue<Letter>(LETTER, ({ clientId, sessionId, news, later }) =>
  writeToClient(clientId, sessionId, news, later),
)

/** Tells everybody who takes part in what is still to come; of a series, once. Each letter is noted by itself. */
export function tellParticipants(news: News, sessions: readonly LiveSession[]) {
  const dates = new Map<string, string[]>()
  const toCome = sessions.filter(({ date }) => date > now())
  for (const { _id, participants = [] } of toCome.toSorted((one, other) => +one.date - +other.date)) {
    for (const clientId of participants) dates.set(clientId, [...(dates.get(clientId) ?? []), _id])
  }
  for (const [clientId, [sessionId, ...later]] of dates) {
    schedule({ kind: LETTER, at: now(), payload: { clientId, sessionId, news, later: later.length } })
  }
  const ofQueue = QUEUE_NEWS[news]
  if (!ofQueue) return
  for (const { _id: sessionId, clientsQueue = [] } of toCome)
    for (const { _id: clientId } of db.Clients.find({ ...NOT_ARCHIVED, userId: { $in: clientsQueue } }))
      schedule({ kind: LETTER, at: now(), payload: { clientId, sessionId, news: ofQueue, later: 0 } })
}

/** What those hear who wait for a place. */
const QUEUE_NEWS: Partial<Record<News, News>> = { moved: 'movedForQueue', deleted: 'deletedForQueue' }

type Time = Pick<LiveSession, '_id' | 'date' | 'duration'>
interface Move {
  /** When the sessions were, as far as those who take part know. */
  known: Time[]
  /** Whoever joins meanwhile hears of the new time alone. */
  clients: string[]
}

const hasMoved = ({ _id, date, duration }: Time) => {
  const session = sessionWith(_id)
  return !!session && (+session.date !== +date || session.duration !== duration)
}

/** To be called after sessions were changed, with what they were before. */
export function tellMove(before: readonly LiveSession[]) {
  const moved = before.filter(hasMoved)
  const [first] = moved
  if (!first) return
  const key = first.repeatSession ?? first._id
  const waiting = db.DueWork.findOne(`${MOVE} ${key}`)?.payload as Move | undefined
  const times = moved.map(({ _id, date, duration }) => ({ _id, date, duration }))
  const known = new Map([...times, ...(waiting?.known ?? [])].map(time => [time._id, time]))
  const clients = new Set([
    ...(waiting?.clients ?? []),
    ...moved.flatMap(({ participants = [] }) => participants),
  ])
  schedule({ kind: MOVE, key, at: soon(), payload: { known: [...known.values()], clients: [...clients] } })
}
onDue<Move>(MOVE, ({ known, clients }) => {
  const told = new Set(clients)
  const moved = known.filter(hasMoved).map(({ _id }) => sessionWith(_id)!)
  tellParticipants(
    'moved',
    moved.map(session => ({ ...session, participants: session.participants?.filter(id => told.has(id)) })),
  )
})
