import { isFull } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import { now } from '../../time/clock'
import { onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'
import { writeToClient, writeToQueue } from './letters'

/** Trainers can take a change back for a moment: only what has come of it by then is told. */
const TIME_TO_UNDO = 30_000
export const soon = () => new Date(now().getTime() + TIME_TO_UNDO)

export const sessionWith = (_id: string) => db.LiveSessions.findOne({ _id, removed: { $ne: true } })

interface Places {
  clientId: string
  /** Of each session, whether the client had a place before. */
  places: [sessionId: string, had: boolean][]
}
const PLACES = 'tellPlaces'
const PLACE = 'tellFreePlace'

type Booked = Pick<LiveSession, '_id' | 'participants'>
/**
 * To be called after others have changed who takes part, with who did before. What has the same title is told to
 * everybody once, however many dates there are.
 */
export function tellBookings(before: readonly Booked[]) {
  const changed = new Map<string, Places>()
  for (const { _id, participants } of before) {
    const { title, participants: taking } = db.LiveSessions.findOne(_id)!
    const [had, has] = [new Set(participants), new Set(taking)]
    for (const clientId of new Set([...had, ...has])) {
      if (had.has(clientId) === has.has(clientId)) continue
      const key = `${clientId} ${title}`
      const noted = changed.get(key) ?? { clientId, places: [] }
      noted.places.push([_id, had.has(clientId)])
      changed.set(key, noted)
    }
  }
  for (const [key, { clientId, places }] of changed) {
    const waiting = db.DueWork.findOne(`${PLACES} ${key}`)?.payload as Places | undefined
    // What was true at first counts, whatever has been changed and taken back since.
    const all = new Map([...places, ...(waiting?.places ?? [])])
    schedule({ kind: PLACES, key, at: soon(), payload: { clientId, places: [...all] } })
  }
}

function tellPlaces({ clientId, places }: Places) {
  const changed = places
    .map(([_id, had]) => ({ had, session: db.LiveSessions.findOne(_id) }))
    .flatMap(({ had, session }) => {
      const has = !!session?.participants?.includes(clientId)
      // Whoever was in until it was called off has heard of that.
      const isNews = session && session.date > now() && has !== had && !(has && session.removed)
      return isNews ? { _id: session._id, at: session.date.getTime(), had } : []
    })
    .sort((one, other) => one.at - other.at)
  for (const lost of [true, false]) {
    // A session that takes the place of another at the same hour is none.
    const others = new Set(changed.filter(({ had }) => had !== lost).map(({ at }) => at))
    const [first, ...later] = changed.filter(({ had, at }) => had === lost && !others.has(at))
    if (first) writeToClient(clientId, first._id, lost ? 'lost' : 'new', later.length)
  }
}
onDue(PLACES, tellPlaces)

/** As earlier versions have noted it. */
type Change = { sessionId: string; later?: readonly string[]; clientId: string; had: boolean }
onDue<Change>('tellBooking', ({ sessionId, later = [], clientId, had }) =>
  tellPlaces({ clientId, places: [sessionId, ...later].map(id => [id, had]) }),
)

export const tellFreePlace = (sessionId: string) =>
  schedule({ kind: PLACE, key: sessionId, at: soon(), payload: sessionId })
onDue<string>(PLACE, sessionId => {
  const session = sessionWith(sessionId)
  if (session?.public && !isFull(session)) writeToQueue(session)
})
