import { Refused } from '../connection'
import { sessionKey } from '../session'
import { deliver, nudge } from './delivering'
import { entryOf, type Deeds, type Entry } from './entries'
import { drop, keep, keepContent, readShelf, type Content, type Kept } from './shelf'
import { takeTurns } from './turns'
import { followsWaiting, hasWaiting, waiting } from './waiting'

/** What the windows of one account tell each other. */
type News =
  | { put: Kept; contents?: readonly Content[] }
  | { gone: Kept; hasArrived: boolean }
  | { id: string; progress: number }
  | { nudge: true }

const entries = waiting as Entry[]
const find = (id: string) => entries.find(entry => entry.id === id)

/** The outbox of one account in this window, until it signs out. */
export const openOutbox = (userId: string) => {
  const channel = new BroadcastChannel(`outbox ${userId}`)
  const tell = (news: News) => channel.postMessage(news)
  /** What is gone must not come back from an older list. */
  const gone = new Set<string>()
  /** Set while this window sends: the places that it is busy with. */
  let turn: { busy: Set<string>; over: AbortController } | undefined

  const insert = (entry: Entry) => {
    const after = entries.findIndex(({ sentAt }) => sentAt > entry.sentAt)
    entries.splice(after < 0 ? entries.length : after, 0, entry)
    hasWaiting.set(true)
    void empty(entry.place)
  }

  const put = (kept: Kept, contents?: readonly Promise<Content>[]) => {
    const known = find(kept.id)
    if (gone.has(kept.id)) return undefined
    if (!known) {
      const entry = entryOf(kept, deeds, contents)
      insert(entry)
      return entry
    }
    const { refused } = kept
    known.kept = kept
    known.refusal = refused && new Refused(refused.code, refused.reason)
    void empty(known.place)
    return known
  }
  const change = (kept: Kept) => {
    keep(userId, kept)
    put(kept)
    tell({ put: kept })
  }

  const remove = (kept: Kept, hasArrived: boolean) => {
    gone.add(kept.id)
    const entry = find(kept.id)
    if (hasArrived) for (const name of kept.holds) sessionKey(name, { keep: 'account' }).clear()
    if (!entry) return
    entries.splice(entries.indexOf(entry), 1)
    if (!entries.length) hasWaiting.clear()
    if (hasArrived) entry.settle.arrived()
    else entry.settle.failed(new DOMException('Taken back', 'AbortError'))
    entry.attempt.abort()
  }
  const finish = ({ kept }: Entry, hasArrived: boolean) => {
    drop(userId, kept)
    remove(kept, hasArrived)
    tell({ gone: kept, hasArrived })
  }

  const deeds: Deeds = {
    tryNow({ kept: { refused, ...kept } }) {
      if (refused) change(kept)
      nudge()
      tell({ nudge: true })
    },
    takeBack(entry) {
      const followers = entries.filter(({ follows }) => follows === entry.id)
      for (const each of [entry, ...followers]) finish(each, false)
    },
    progressed(entry, progress) {
      entry.progress = progress
      tell({ id: entry.id, progress })
    },
  }

  const send = async (entry: Entry, over: AbortSignal) => {
    const attempt = (entry.attempt = new AbortController())
    const end = () => attempt.abort()
    over.addEventListener('abort', end)
    try {
      await deliver(entry, attempt.signal)
      finish(entry, true)
    } catch (error) {
      if (attempt.signal.aborted) return
      const { code, reason } = error as Refused
      change({ ...entry.kept, refused: { code, reason } })
      entry.settle.failed(error)
    } finally {
      over.removeEventListener('abort', end)
    }
  }

  /** One after the other; what was refused lets the others pass. */
  const empty = async (place: string) => {
    const { busy, over } = turn ?? {}
    if (!busy || !over || busy.has(place)) return
    busy.add(place)
    const mayLeave = (entry: Entry) => entry.place === place && !entry.refusal && !followsWaiting(entry)
    const next = () => entries.find(mayLeave)
    for (let entry; !over.signal.aborted && (entry = next());) await send(entry, over.signal)
    busy.delete(place)
  }

  channel.onmessage = ({ data }: MessageEvent<News>) => {
    if ('put' in data)
      put(
        data.put,
        data.contents?.map(async content => content),
      )
    else if ('gone' in data) remove(data.gone, data.hasArrived)
    else if ('nudge' in data) nudge()
    else Object.assign(find(data.id) ?? {}, data)
  }

  let leaveTurns = () => {}
  let isClosed = false
  const opened = readShelf(userId).then(shelf => {
    if (isClosed) return
    for (const kept of shelf) put(kept)
    leaveTurns = takeTurns(
      `outbox ${userId}`,
      () => {
        turn = { busy: new Set(), over: new AbortController() }
        for (const place of new Set(entries.map(entry => entry.place))) void empty(place)
      },
      () => {
        turn?.over.abort()
        turn = undefined
      },
    )
  })
  opened.catch(console.error)

  return {
    add(kept: Kept, contents: readonly Promise<Content>[]) {
      const entry = put(kept, contents)!
      void Promise.all(contents).then(
        read => {
          if (gone.has(kept.id)) return
          read.forEach((content, at) => keepContent(kept.files[at]!, content))
          keep(userId, kept)
          tell({ put: kept, contents: read })
        },
        // The attempt to send it tells what is wrong.
        () => {},
      )
      return entry
    },
    /** What waits stays on the device for its owner. */
    close() {
      isClosed = true
      leaveTurns()
      channel.close()
      entries.splice(0)
    },
  }
}
