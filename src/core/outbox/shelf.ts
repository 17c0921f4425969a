/**
 * The list of entries in one account's outbox. Every change is stored on the device, and sent to the other windows of
 * the browser, so that all of them show the same entries.
 */
import { Refused } from '../connection'
import { sessionKey } from '../session'
import { openChannel } from '../session/channels'
import { nudge } from './delivering'
import { bringBack } from './bringBack'
import { entryOf, type Deeds, type Entry } from './entries'
import { drop, keep, keepContent, readKept, type Content, type Kept } from './kept'
import { hasWaiting, waiting } from './waiting'

/** The messages that the browser's windows with the same account send each other. */
type News =
  | { put: Kept; contents?: readonly Content[] }
  | { gone: Kept; hasArrived: boolean }
  | { id: string; progress: number }
  | { nudge: true }

const entries = waiting as Entry[]
const find = (id: string) => entries.find(entry => entry.id === id)

/**
 * Clears the session keys that have the same data as an entry which the server has received. Keeps them if the user has
 * changed the data after `send`.
 */
const releaseHeld = ({ holds, edits }: Kept) => {
  const held = (name: string) => sessionKey(name, { keep: 'account' })
  if (edits && held(edits.countedBy).value !== edits.count) return
  for (const name of holds) held(name).clear()
}

export type Shelf = ReturnType<typeof openShelf>

/** `hasCome` is called with the place of every entry that is added or changed. */
export const openShelf = (userId: string, hasCome: (place: string) => unknown) => {
  const channel = openChannel(`outbox ${userId}`)
  const tell = (news: News) => channel?.postMessage(news)
  /** The ids of removed entries. An older message or stored list must not add these entries again. */
  const gone = new Set<string>()

  const insert = (entry: Entry) => {
    const after = entries.findIndex(({ sentAt }) => sentAt > entry.sentAt)
    entries.splice(after < 0 ? entries.length : after, 0, entry)
    hasWaiting.set(true)
    return entry
  }
  const put = (kept: Kept, contents?: readonly Promise<Content>[]) => {
    if (gone.has(kept.id)) return undefined
    const { refused } = kept
    const entry = find(kept.id) ?? insert(entryOf(kept, deeds, contents))
    entry.kept = kept
    entry.refusal = refused && new Refused(refused.code, refused.reason)
    hasCome(kept.place)
    return entry
  }
  const change = (kept: Kept) => {
    keep(userId, kept)
    put(kept)
    tell({ put: kept })
  }

  const remove = (kept: Kept, hasArrived: boolean) => {
    gone.add(kept.id)
    const entry = find(kept.id)
    if (hasArrived) releaseHeld(kept)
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
      bringBack(entry).catch(console.error)
      const followers = entries.filter(({ follows }) => follows === entry.id)
      for (const each of [entry, ...followers]) finish(each, false)
    },
    progressed(entry, progress) {
      entry.progress = progress
      tell({ id: entry.id, progress })
    },
  }

  channel?.addEventListener('message', ({ data }: MessageEvent<News>) => {
    if ('put' in data)
      put(
        data.put,
        data.contents?.map(async content => content),
      )
    else if ('gone' in data) remove(data.gone, data.hasArrived)
    else if ('nudge' in data) nudge()
    else Object.assign(find(data.id) ?? {}, data)
  })

  return {
    entries: entries as readonly Entry[],
    /** Adds the entries that were left when the page was closed. */
    async fill(isWanted: () => boolean) {
      const left = await readKept(userId)
      if (isWanted()) for (const kept of left) put(kept)
    },
    add(kept: Kept, contents: readonly Promise<Content>[]) {
      const entry = put(kept, contents)!
      void Promise.all(contents).then(
        read => {
          if (gone.has(kept.id)) return
          read.forEach((content, at) => keepContent(kept.files[at]!, content))
          keep(userId, kept)
          tell({ put: kept, contents: read })
        },
        // Ignored, because the attempt to send the entry fails with the same error.
        () => {},
      )
      return entry
    },
    arrived: (entry: Entry) => finish(entry, true),
    refused(entry: Entry, refusal: Refused) {
      const { code, reason } = refusal
      change({ ...entry.kept, refused: { code, reason } })
      entry.settle.failed(refusal)
    },
    /** Removes the entries from the page. They stay on the device until their owner signs in again. */
    close() {
      channel?.close()
      entries.splice(0)
    },
  }
}
